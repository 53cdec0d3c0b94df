import type { FolderLabelMap } from '../../../common/library/libraryLoad.ts';

/** The labels after a folder has been named. A blank name removes the folder's label. */
export function withLabel(labels: FolderLabelMap, folder: string, name: string): FolderLabelMap {
  const { [folder]: _, ...others } = labels;
  return name.trim() ? { ...others, [folder]: name.trim() } : others;
}

/** All labels are stored at once, so those that this window has not heard of are asked for first. */
export async function saveLabel(folder: string, name: string): Promise<FolderLabelMap> {
  const labels = withLabel(await window.vexaAPI.getFolderLabels(), folder, name);
  await window.vexaAPI.saveFolderLabels(labels);
  return labels;
}
