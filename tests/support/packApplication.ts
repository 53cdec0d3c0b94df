// Packs the built application as `npm run package` does, around empty files in place of Electron.
import { mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { extractAll, listPackage } from '@electron/asar';
import electron from 'electron/package.json' with { type: 'json' };
import { Arch, type Configuration, Packager, Platform } from 'electron-builder';

export interface Packed {
  /** For the local shell's `KIVOMA_RESOURCES`. */
  readonly resources: string;
  /** What only Electron can read, since it lies inside the archive. */
  readonly archived: string[];
}

export interface Computer {
  system: 'darwin' | 'linux' | 'win32';
  arch: 'arm64' | 'x64';
}

const thisComputer: Computer = { system: 'linux', arch: process.arch === 'arm64' ? 'arm64' : 'x64' };

/**
 * What goes into the installers is the same on every system, but for the binaries of the packages: `projectDir` is to
 * have those of the computer that is packed for.
 */
export async function packApplication(
  folder: string,
  { system, arch }: Computer = thisComputer,
  projectDir = path.resolve(import.meta.dirname, '../..'),
): Promise<Packed> {
  const electronDist = path.join(folder, 'electron');
  writeEmptyElectron(electronDist, system);
  const icon = path.join(folder, 'icon.icns');
  writeFileSync(icon, '');
  const config: Configuration = {
    electronDist,
    electronVersion: electron.version,
    directories: { output: folder },
    // Signing, icons and the archive's integrity need the real Electron, a Mac, or a tool that is fetched.
    disableAsarIntegrity: true,
    win: { signAndEditExecutable: false },
    mac: { identity: null, icon },
  };
  const targets = Platform.fromString(system).createTarget('dir', Arch[arch]);
  const packager = new Packager({ projectDir, targets, config });
  // Asking npm for the packages takes longer, and loses some where node_modules is a link.
  Object.assign(packager, { getPackageManager: async () => 'traversal' });
  await packager.build();

  const output = { darwin: 'mac', linux: 'linux-unpacked', win32: 'win-unpacked' }[system];
  const ofArch = arch === 'x64' ? output : output.replace(/^[a-z]+/, `$&-${arch}`);
  const inside = system === 'darwin' ? 'Kivo Mediascope.app/Contents/Resources' : 'resources';
  const resources = path.join(folder, ofArch, inside);
  return { resources, archived: replaceByFolder(path.join(resources, 'app.asar')) };
}

function writeEmptyElectron(folder: string, system: Computer['system']): void {
  mkdirSync(folder, { recursive: true });
  if (system === 'darwin') {
    writeEmptyBundle(folder, 'Electron');
    writeEmptyBundle(path.join(folder, 'Electron.app/Contents/Frameworks'), 'Electron Helper');
  } else writeFileSync(path.join(folder, system === 'win32' ? 'electron.exe' : 'electron'), '');
}

function writeEmptyBundle(folder: string, name: string): void {
  const contents = path.join(folder, `${name}.app`, 'Contents');
  for (const inside of ['MacOS', 'Resources']) mkdirSync(path.join(contents, inside), { recursive: true });
  writeFileSync(path.join(contents, 'MacOS', name), '');
  writeFileSync(path.join(contents, 'Info.plist'), '<plist version="1.0"><dict></dict></plist>');
}

/** Node reads no archives. Answers the files that were inside. */
function replaceByFolder(archive: string): string[] {
  const listed = listPackage(archive, { isPack: true });
  extractAll(archive, `${archive}.extracted`);
  for (const packed of [archive, `${archive}.unpacked`]) rmSync(packed, { recursive: true });
  renameSync(`${archive}.extracted`, archive);
  return listed.flatMap((line) => /^pack +: (.*)/.exec(line)?.[1] ?? []);
}
