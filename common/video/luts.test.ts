/*
 * Tests LUTs from the disk to the pixel: finding and reading .cube files, parsing them, grading
 * with them and grouping them for menus. Files are written into one temporary folder that the
 * tests share, so their names must not clash. Grading is compared with an identity table and,
 * where it is installed, with ffmpeg itself.
 */
import { spawnSync } from 'node:child_process';
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  symlinkSync,
  truncateSync,
  writeFileSync,
} from 'node:fs';
import path from 'node:path';
import { expect, it } from 'vitest';
import { cubeText } from '../testing/cubeText.ts';
import { canMakeLinks } from '../testing/platforms.ts';
import { sampleMedia } from '../testing/sampleMedia.ts';
import { makeTemporaryFolder } from '../testing/temporaryFolder.ts';
import { applyLutToImageData, parseCubeFile } from './cubeLut.ts';
import { lutGroupsNumbersFirst } from './lutEntry.ts';
import { readLutFile, scanLutFolders } from './lutFiles.ts';

const folder = makeTemporaryFolder();

/**
 * Makes missing parent folders too, and returns the full path for use in the calls below.
 */
function write(name: string, text = ''): string {
  const file = path.join(folder, name);
  mkdirSync(path.dirname(file), { recursive: true });
  writeFileSync(file, text);
  return file;
}

const identity = cubeText(2, (...color) => color);

// A table of size 2 needs 3 * 2 ** 3 = 24 numbers. Another line makes 27, and the parser returns
// null. The huge size is refused by the same comparison, before any array is made for it. Where
// two sizes are given, the last one counts.
it.each([
  [
    'CRLF, comments and keywords',
    `\uFEFFTITLE "1 2 3"\n# 1 2 3\n\nDOMAIN_MAX 2 2 2\n${identity}`.replaceAll('\n', '\r\n'),
    2,
  ],
  ['more on a line', identity.replaceAll('0\n', '0 7e-1 # note\n'), 2],
  ['a later size', `LUT_3D_SIZE 5\n${identity}`, 2],
  ['no size', identity.replace('LUT_3D_SIZE 2', ''), undefined],
  ['a line too many', `${identity}1 1 1`, undefined],
  ['a truncated file', identity.slice(0, -12), undefined],
  ['a size beyond all memory', identity.replace('SIZE 2', 'SIZE 99999999'), undefined],
  ['nothing', '', undefined],
])('reads %s', (_name, text, size) => expect(parseCubeFile(text)?.size).toBe(size));

it.skipIf(!existsSync(sampleMedia('lut')))('takes only the plain 3D table among the samples', () => {
  const isLut = (name: string) => parseCubeFile(readFileSync(sampleMedia('lut', name), 'utf8'));
  expect(readdirSync(sampleMedia('lut')).filter(isLut)).toEqual(['iridas-3d-srgb-eotf.cube']);
});

/** 4096 colours, the corners and the greys among them. */
const colors = Uint8ClampedArray.from({ length: 4 * 16 ** 3 }, (_, at) =>
  at % 4 === 3 ? 255 : 17 * ((at >> (2 + 4 * (at % 4))) & 15),
);

/**
 * Grading works in place, so it gets a copy: the colours are still needed as ffmpeg's input and
 * for comparison.
 */
function graded(text: string): Uint8ClampedArray {
  const data = colors.slice();
  applyLutToImageData({ data }, parseCubeFile(text) ?? expect.fail('No LUT'));
  return data;
}

// Two points per edge make a single cell. 255 lies at its far end, with a share of 1, and must not
// lead to a cell beyond it.
it('changes nothing with an identity', () => expect(graded(identity)).toEqual(colors));

it.skipIf(spawnSync('ffmpeg', ['-version']).error)('grades within two levels of ffmpeg', () => {
  // The first channel runs from -0.1 to 1.1, so results must be clamped at both ends. With five
  // points per edge, only the channel values 0 and 255 fall on a lattice point; all others are
  // interpolated.
  const text = cubeText(5, (r, g, b) => [1.2 * r * g - 0.1, Math.sqrt(b) * (1 - r), Math.abs(g - b)]);
  write('wild.cube', text);
  const raw = ['-f', 'rawvideo', '-pix_fmt', 'rgba'];
  // The 4096 colours make 64x64 pixels. The LUT is named relative to the working folder, since
  // colons and backslashes of a full path have a meaning of their own in ffmpeg's filters.
  const args = [...raw, '-s', '64x64', '-i', '-', '-vf', 'lut3d=wild.cube', ...raw, '-'];
  const { stdout } = spawnSync('ffmpeg', args, { cwd: folder, input: Buffer.from(colors) });
  // Without this, missing output would count as zeros in the comparison below.
  expect(stdout).toHaveLength(colors.length);
  expect(
    Math.max(...graded(text).map((value, at) => Math.abs(value - (stdout[at] ?? 0)))),
  ).toBeLessThanOrEqual(2);
});

it('lists LUTs by their folders, also when those are linked in a circle', async () => {
  for (const name of ['Warm.CUBE', 'notes.txt', 'Film/Kodak/2383.cube']) write(`Grades/${name}`);
  // A junction needs no special rights on Windows; other systems ignore the type.
  if (canMakeLinks)
    symlinkSync(path.join(folder, 'Grades'), path.join(folder, 'Grades/Film/again'), 'junction');
  const luts = await scanLutFolders([path.join(folder, 'gone'), path.join(folder, 'Grades')]);
  expect(luts.map((lut) => `${lut.folder}: ${lut.name}`).sort()).toEqual([
    'Film/Kodak: 2383',
    'Grades: Warm',
  ]);
});

it('reads no file that is missing, huge or of another kind', async () => {
  // Extends the empty file to 128 MiB, twice the limit, without writing that much from memory.
  truncateSync(write('huge.cube'), 2 ** 27);
  const files = [
    write('a.cube', 'text'),
    path.join(folder, 'huge.cube'),
    write('key.pem', 'secret'),
    'gone.cube',
  ];
  expect(await Promise.all(files.map(readLutFile))).toEqual(['text', null, null, null]);
});

// "007" is no whole number to the sorting because of its leading zeros. It shares the last rank
// with "Film", and the stable sort leaves these two in the order of their first occurrence.
it('puts groups that are numbers first', () => {
  const luts = ['Film', '2024', '007', 'Film', '35'].map((label) => ({ name: '', path: '', folder: label }));
  expect(lutGroupsNumbersFirst(luts).map(([label]) => label)).toEqual(['35', '2024', 'Film', '007']);
});
