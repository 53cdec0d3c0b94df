// Packs the built application as `npm run package` does, around an empty file in place of Electron.
import { mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { extractAll, listPackage } from '@electron/asar';
import { Packager, Platform } from 'electron-builder';

export interface Packed {
  /** For the local shell's `KIVOMA_RESOURCES`. */
  readonly resources: string;
  /** What only Electron can read, since it lies inside the archive. */
  readonly archived: string[];
}

/** What goes into the installers is the same on every system, but for the binaries of the packages. */
export async function packApplication(folder: string): Promise<Packed> {
  const electronDist = path.join(folder, 'electron');
  mkdirSync(electronDist);
  writeFileSync(path.join(electronDist, 'electron'), '');
  const packager = new Packager({
    projectDir: path.resolve(import.meta.dirname, '../..'),
    targets: Platform.LINUX.createTarget('dir'),
    config: { electronDist, directories: { output: folder } },
  });
  // Asking npm for the packages takes longer, and loses some where node_modules is a link.
  Object.assign(packager, { getPackageManager: async () => 'traversal' });
  await packager.build();

  const resources = path.join(
    folder,
    process.arch === 'x64' ? 'linux-unpacked' : `linux-${process.arch}-unpacked`,
    'resources',
  );
  return { resources, archived: replaceByFolder(path.join(resources, 'app.asar')) };
}

/** Node reads no archives. Answers the files that were inside. */
function replaceByFolder(archive: string): string[] {
  const listed = listPackage(archive, { isPack: true });
  extractAll(archive, `${archive}.extracted`);
  for (const packed of [archive, `${archive}.unpacked`]) rmSync(packed, { recursive: true });
  renameSync(`${archive}.extracted`, archive);
  return listed.flatMap((line) => /^pack +: (.*)/.exec(line)?.[1] ?? []);
}
