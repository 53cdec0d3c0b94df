// On Linux, Electron loads the system's GLib, and sharp brings one of its own. By their names alone, sharp's add-on would
// get some functions from the wrong one: pictures would then never leave the memory, or crash the application. So what the
// add-on calls is renamed, in the add-on and in the library that comes with it.
import { readdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import path from 'node:path';

/** Does nothing for packages that are done already. It runs on the system's Node, as `installMissing.mjs` does. */
export function separateGlib(nodeModules) {
  const addOns = binariesOf(nodeModules, 'sharp-linux');
  const names = addOns.flatMap((file) => readFileSync(file, 'latin1').match(/(?<=\0g_)\w+(?=\0)/g) ?? []);
  if (names.length === 0) return;
  // The loader finds a name by its hash, in which "h>" counts the same as "g_".
  const renamed = new RegExp(`g_(?=(${names.join('|')})\\0)`, 'g');
  const files = [...binariesOf(nodeModules, 'sharp-libvips-linux'), ...addOns];
  // The new files are written beside the old ones, which may be in use, or shared with another copy of the project.
  // None is replaced before all are written: with only some of them, sharp would not load.
  for (const file of files)
    writeFileSync(`${file}.new`, readFileSync(file, 'latin1').replace(renamed, 'h>'), 'latin1');
  for (const file of files) renameSync(`${file}.new`, file);
}

function binariesOf(nodeModules, prefix) {
  const packages = path.join(nodeModules, '@img');
  return readdirSync(packages)
    .filter((name) => name.startsWith(prefix))
    .map((name) => path.join(packages, name, 'lib'))
    .flatMap((folder) => readdirSync(folder).map((name) => path.join(folder, name)))
    .filter((file) => /\.(node|so[.\d]*)$/.test(file));
}
