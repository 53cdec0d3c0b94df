/*
 * Tests the lens probe from the question to the chosen name. A small script takes the place of
 * exiftool and speaks its line protocol, so processes can be counted, ended and looked for without
 * the real program. Its path is put in before each test and the real program system is restored
 * afterwards. The choice among tags is tested on plain objects, without a process.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import sharp from 'sharp';
import { afterAll, afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { writeProgram } from '../../../common/testing/programs.ts';
import { realProgramSystem, setProgramSystem } from '../../programs/index.ts';
import { setSetting } from '../../store/index.ts';
import { loadFile } from '../loadFile.ts';
import { withLibrary } from '../testing/exampleLibrary.ts';
import { lensIn, readLensMetadataViaExiftool } from './lensProbe.ts';

/**
 * A stand-in that takes its questions as exiftool does, names itself as the lens, and ends when it is asked for a bad
 * file.
 */
const standIn = `
let question = [];
require('node:readline').createInterface({ input: process.stdin }).on('line', (line) => {
  if (line !== '-execute') return question.push(line);
  const file = question.at(-1);
  if (file.endsWith('bad.jpg')) process.exit(1);
  const answer = file.endsWith('gone.jpg') ? '' : JSON.stringify([{ 'ExifIFD:LensModel': process.pid + ' lens' }]) + '\\n';
  question = [];
  process.stdout.write(answer + '{ready}\\n');
});`;

const folder = mkdtempSync(path.join(tmpdir(), 'kivo-exiftool-'));
const program = writeProgram(path.join(folder, 'exiftool'), standIn);
beforeEach(() => setProgramSystem({ ...realProgramSystem, getSetting: () => program }));
afterEach(() => setProgramSystem(realProgramSystem));
// Windows deletes no program that is running, and exiftool is kept for ten seconds.
afterAll(() => rm(folder, { recursive: true, maxRetries: 6, retryDelay: 1000 }), 30_000);

it('answers for many files with few processes, and fails only for those that it cannot read', async () => {
  const warnings = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const names = [...'abcdefgh'].map((letter) => `/${letter}.jpg`);
  // The first three fail in different ways: `bad.jpg` ends its process, `gone.jpg` gets an empty
  // answer, and the name with line breaks is refused before a process is asked. The other sixteen
  // are eight names asked twice, and must not suffer from these failures.
  const probes = await Promise.all(
    ['/bad.jpg', '/gone.jpg', '/a\n-execute\nb.jpg', ...names, ...names].map(readLensMetadataViaExiftool),
  );
  expect(probes.slice(0, 3).map(({ status }) => status)).toEqual(['failed', 'failed', 'failed']);
  expect(warnings).toHaveBeenCalledTimes(3);
  warnings.mockRestore();
  const read = probes.slice(3);
  expect(read.every(({ status }) => status === 'resolved')).toBe(true);
  expect(new Set(read.map(({ lensModel }) => lensModel)).size).toBeLessThanOrEqual(4);
});

it('leaves no exiftool behind when the application is killed', async () => {
  // This script plays the application. It runs through `--eval` and has no place of its own, hence
  // the full URLs in its imports. `parseInt` takes the process id from the front of the lens name.
  const asking = `
    import { readLensMetadataViaExiftool } from ${JSON.stringify(new URL('lensProbe.ts', import.meta.url))};
    import { realProgramSystem, setProgramSystem } from ${JSON.stringify(new URL('../../programs/index.ts', import.meta.url))};
    setProgramSystem({ ...realProgramSystem, getSetting: () => ${JSON.stringify(program)} });
    console.log(Number.parseInt((await readLensMetadataViaExiftool('/a.jpg')).lensModel));`;
  // Unlike exiftool the stand-in would end with its input.
  writeProgram(program, `${standIn}\nsetInterval(() => {}, 1000);`);
  const application = spawn(process.execPath, ['--input-type=module', '--eval', asking]);
  const [answer] = await once(application.stdout, 'data');
  // SIGKILL leaves the application no time to clean up, so the helper has to end by the closing of
  // its pipe.
  application.kill('SIGKILL');
  // Signal 0 only asks whether the process exists, and ESRCH means that it is gone. That can take
  // a moment, so the check is repeated for up to five seconds.
  await vi.waitFor(() => expect(() => process.kill(Number(answer), 0)).toThrow('ESRCH'), 5000);
});

it('says so when exiftool is not installed', async () => {
  setProgramSystem({ ...realProgramSystem, getSetting: () => null, isProgram: () => false });
  expect(await readLensMetadataViaExiftool('/a.jpg')).toMatchObject({
    status: 'unavailable',
    lensModel: null,
  });
});

// The EXIF name wins wherever it stands in the object. `----` has no letter or digit, `G VR` has
// no focal length, and names that begin with "Unknown" are passed over. A bare `50.0 mm f/1.8`
// gives way to a fuller name, and a text with " or " to a later one that names a single lens. A
// serial number alone gives no name.
it.each([
  [{ 'Canon:LensModel': 'EF', 'ExifIFD:LensModel': 'RF24-70mm', 'Composite:LensID': 'RF' }, 'RF24-70mm'],
  [{ 'ExifIFD:LensModel': '----', 'Nikon:LensType': 'G VR', 'Composite:LensID': 'AF 24mm' }, 'AF 24mm'],
  [{ 'Pentax:LensType': 'smc 50mm', 'Composite:LensID': 'Unknown 50mm' }, 'smc 50mm'],
  [{ 'Composite:LensID': 'Unknown 17-85mm', 'XMP-aux:Lens': '17.0-85.0 mm' }, '17.0-85.0 mm'],
  [
    { 'ExifIFD:LensModel': '50.0 mm f/1.8', 'Composite:LensID': 'AF Nikkor 50mm f/1.8D' },
    'AF Nikkor 50mm f/1.8D',
  ],
  [
    { 'Pentax:LensType': 'Sigma or Tamron Lens (3 44)', 'Composite:LensID': 'Sigma 10-20mm' },
    'Sigma 10-20mm',
  ],
  [{ 'Pentax:LensType': 'M-42 or No Lens', 'XMP-aux:Lens': '65535mm' }, null],
  [{ 'Canon:LensType': 'n/a', 'ExifIFD:LensSerialNumber': 8003 }, null],
])('finds the best name of the lens in %o', (tags, lensModel) => {
  expect(lensIn(tags).lensModel).toBe(lensModel);
});

describe('the extension', () => {
  const fileAt = withLibrary();

  it('names the lens of a photograph only while it is switched on', async () => {
    const filePath = fileAt('a.jpg');
    // The picture has a camera and a focal length but no lens, which is the case in which exiftool
    // is asked for one.
    await sharp({ create: { width: 60, height: 40, channels: 3, background: 'teal' } })
      .withExif({ IFD0: { Make: 'PENTAX', Model: 'K-1' }, IFD2: { FocalLength: '50/1' } })
      .toFile(filePath);
    setSetting('exiftool_extension_enabled', '0');
    expect((await loadFile(filePath)).record?.lensModel).toBeFalsy();
    // The same file is loaded again with only the setting changed, so the name can't come from the
    // picture itself.
    setSetting('exiftool_extension_enabled', '1');
    expect((await loadFile(filePath)).record?.lensModel).toBeTruthy();
  });
});
