// What the installers for macOS and Windows hold. Electron can't start it here, but every file can be looked at, and
// under Wine the helpers for Windows run.
import { execFileSync, spawnSync } from 'node:child_process';
import { closeSync, cpSync, existsSync, openSync, readdirSync, readFileSync, readSync } from 'node:fs';
import path from 'node:path';
import { beforeAll, describe, expect, it } from 'vitest';
import { sampleMedia } from '../../common/testing/sampleMedia.ts';
import { findWine, setUpWine } from '../../scripts/wine.ts';
import { type Computer, type Packed, packApplication } from '../support/packApplication.ts';
import { photoFolder } from '../support/viewer.ts';

const root = path.resolve(import.meta.dirname, '../..');
const IN_PROJECT = ['package.json', 'package-lock.json', '.npmrc', 'electron-builder.yml'];
const COPIED = [...IN_PROJECT, 'dist', 'build', 'bin', 'resources'];

const RAW = sampleMedia('raw', 'nikon-d90.nef');
const HEIF = sampleMedia('heif', 'constructed-10bit-422.heic');

/** The project with the packages that npm installs on another computer. */
function projectFor({ system, arch }: Computer, folder: string): string {
  for (const name of COPIED) cpSync(path.join(root, name), path.join(folder, name), { recursive: true });
  const args = ['ci', '--omit=dev', `--os=${system}`, `--cpu=${arch}`, '--ignore-scripts', '--silent'];
  execFileSync('npm', args, { cwd: folder });
  return folder;
}

const NATIVE = /\.(node|dll|dylib|exe|so)(\.\d+)*$/;

function filesOf({ resources }: Packed): { native: string[]; others: string[] } {
  const files = readdirSync(resources, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => path.relative(resources, path.join(entry.parentPath, entry.name)));
  // The packages of sharp hold the binaries for one system, and only macOS has the icon of this kind and the texts.
  const ofOneSystem = /[/]@img[/]sharp-|^icon.icns$|[.]lproj[/]/;
  const others = files.filter((file) => !NATIVE.test(file) && !ofOneSystem.test(file));
  return { native: files.filter((file) => NATIVE.test(file)), others: others.sort() };
}

/** The system and the processor that a binary was made for, by the first bytes of its format. */
function computerOf(file: string): { system: string; arch: string } {
  const bytes = Buffer.alloc(4096);
  const handle = openSync(file, 'r');
  readSync(handle, bytes);
  closeSync(handle);
  const made = (system: string, processor: number, x64: number, arm64: number) => ({
    system,
    arch: { [x64]: 'x64', [arm64]: 'arm64' }[processor] ?? `processor ${processor}`,
  });
  if (bytes.readUInt32LE() === 0xfeedfacf) return made('darwin', bytes.readUInt32LE(4), 0x1000007, 0x100000c);
  if (bytes.toString('latin1', 0, 2) === 'MZ')
    return made('win32', bytes.readUInt16LE(bytes.readUInt32LE(60) + 4), 0x8664, 0xaa64);
  return made('linux', bytes.readUInt16LE(18), 0x3e, 0xb7);
}

describe('packed for another computer, the application', () => {
  const folders = new DisposableStack();
  let complete: string[];

  beforeAll(async () => {
    // The application for this computer, which `packed.test.ts` starts: the others must hold the same files.
    complete = filesOf(await packApplication(folders.use(photoFolder()).path)).others;
    return () => folders.dispose();
  });

  it.each<Computer>([
    { system: 'darwin', arch: 'arm64' },
    { system: 'darwin', arch: 'x64' },
    { system: 'win32', arch: 'x64' },
  ])('has all its files, and binaries for $system on $arch', async (computer) => {
    const project = projectFor(computer, folders.use(photoFolder()).path);
    const packed = await packApplication(folders.use(photoFolder()).path, computer, project);
    const { native, others } = filesOf(packed);
    expect(others).toEqual(complete);
    expect(packed.archived.filter((file) => NATIVE.test(file))).toEqual([]);
    const made = native.map((file) => [file, computerOf(path.join(packed.resources, file))] as const);
    expect(made.filter(([, { system }]) => system !== computer.system)).toEqual([]);
    const fitting = made.flatMap(([file, { arch }]) => (arch === computer.arch ? [file] : []));
    for (const library of ['better-sqlite3/', '@img/sharp-', 'libvips'])
      expect(
        fitting.some((file) => file.includes(library)),
        library,
      ).toBe(true);

    if (computer.system === 'win32' && findWine() && existsSync(RAW)) expectWorkingHelpers(packed);
  });
});

function expectWorkingHelpers({ resources }: Packed): void {
  const wine = setUpWine();
  const answers = path.join(resources, 'answers.json');
  const given = [path.join(resources, 'app.asar'), RAW, HEIF, answers];
  const script = path.join(import.meta.dirname, 'askHelpers.ts');
  // Wine shows the disk of Linux as Z:.
  const args = [wine.node, ...[script, ...given].map((file) => path.win32.join('Z:\\', file))];
  spawnSync(wine.program, args, { env: wine.env, stdio: 'ignore' });
  expect(JSON.parse(readFileSync(answers, 'utf8'))).toMatchObject({
    raw: ['KVR16RGB', expect.any(Number), expect.any(Number)],
    heif: { ok: true, width: 1500 },
    lens: { ok: true, selected: { label: expect.stringContaining('24-70') } },
    vision: { ok: true },
    database: { one: 1 },
    picture: { width: 1500, depth: 'ushort' },
  });
}
