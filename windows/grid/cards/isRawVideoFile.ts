import type { FileEntry } from '../../../common/mediaFile.ts';

const KINDS = ['NRAW', 'R3D', 'R3D NE', 'CRM', 'BRAW'];

/** Whether a clip holds sensor data. Files in the trash have their extension without its dot. */
export function isRawVideoFile({
  codecType,
  extension,
}: Pick<FileEntry, 'codecType' | 'extension'>): boolean {
  return KINDS.includes(codecType) || /^\.?(nev|r3d|crm|braw)$/i.test(extension);
}
