// The temporary folders that DaVinci Resolve renders into, and the TIFF files in them.
import { readdir } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { failureOf, type Outcome } from '../../../common/base/outcome.ts';
import type { DaVinciScriptResult } from '../../../common/video/frameExtraction.ts';
import { decodeImageFileToKvr16, type Kvr16Image } from '../../decoders/index.ts';
import { exists } from '../../files/index.ts';
import { getCurrentMainMessages } from '../../i18n/index.ts';
import { newTemporaryFolder, removeTemporaryFolder } from '../../programs/index.ts';

const FOLDER_PREFIX = 'kivo-davinci-frames-';

const isTiffName = (name: string) => /\.tiff?$/i.test(name);

/** The folders of renders that have succeeded, whose files a window makes into stills. */
const rendered = new Set<string>();

async function remove(folder: string): Promise<void> {
  await removeTemporaryFolder(folder);
  rendered.delete(folder);
}

/** The folder outlives only a render that has succeeded; the window then has it cleaned up. */
export async function renderIntoNewFolder<Answer extends object>(
  render: (folder: string) => Promise<DaVinciScriptResult<Answer>>,
): Promise<DaVinciScriptResult<Answer>> {
  const folder = await newTemporaryFolder(FOLDER_PREFIX);
  let answer: DaVinciScriptResult<Answer> | undefined;
  try {
    answer = await render(folder);
    return answer;
  } finally {
    if (answer?.success) rendered.add(folder);
    else await remove(folder);
  }
}

/** At any depth, sorted; links don't count. */
export async function findTiffFiles(folder: string): Promise<string[]> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  return entries
    .filter((entry) => entry.isFile() && isTiffName(entry.name))
    .map(({ parentPath, name }) => path.join(parentPath, name))
    .toSorted();
}

export async function decodeFrameTiff(imagePath: string): Promise<Outcome<{ ok: true } & Kvr16Image>> {
  const texts = getCurrentMainMessages().frameExtract;
  if (!isTiffName(imagePath) || !(await exists(imagePath)))
    return { ok: false, error: texts.tiffInputNotFound };
  const decoded = await decodeImageFileToKvr16(imagePath);
  return decoded ? { ok: true, ...decoded.image } : { ok: false, error: texts.tiffDecodeFailed };
}

/** Removes the folder of a render, and refuses any other. */
export async function cleanupFrameFolder(temporaryDir: string): Promise<Outcome> {
  const folder = path.resolve(temporaryDir);
  if (path.dirname(folder) !== path.resolve(tmpdir()) || !path.basename(folder).startsWith(FOLDER_PREFIX))
    return { ok: false, error: getCurrentMainMessages().frameExtract.invalidTemporaryDirectory };
  try {
    await remove(folder);
    return { ok: true };
  } catch (error) {
    return failureOf(error);
  }
}

/** Removes all rendered frames, for when no window is left that would do so. A frame of 4K footage takes 50 MB. */
export async function removeRenderedFrames(): Promise<void> {
  await Promise.all([...rendered].map(remove));
}
