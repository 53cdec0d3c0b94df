import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import path from 'node:path';

/** Each is the name of a file; windows can read no others. */
export const notices: ReadonlySet<string> = new Set([
  'NOTICE',
  'COPYING.Adobe-DNG-SDK',
  'COPYING.Apache-2.0',
  'COPYING.Boost-1.0',
  'COPYING.CC_BY-SA_3.0',
  'COPYING.Dependencies',
  'COPYING.GPLv3',
  'COPYING.LGPLv2.1',
  'COPYING.LGPLv3',
  'COPYING.LLVM-OpenMP',
  'COPYING.Little-CMS',
  'COPYING.MIT',
  'COPYING.MPL-2.0',
  'COPYING.Nikon-Third-Party',
  'COPYING.PCRE2',
  'COPYING.PSF',
  'COPYING.libjpeg-turbo',
  'COPYING.libjxl',
]);

/** The notice's text from the first folder that has it, or null. */
export async function readNotice(folders: readonly string[], id: string): Promise<string | null> {
  if (!notices.has(id)) return null;
  const file = folders.map((folder) => path.join(folder, id)).find((candidate) => existsSync(candidate));
  return file ? readFile(file, 'utf8').catch(() => null) : null;
}
