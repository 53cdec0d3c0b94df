import { cameraMakerOf } from '../../common/metadata/cameraMakers.ts';
import { type FileMetadata, hasUsableMetadata } from '../../common/metadata/fileMetadata.ts';
import { parseStoredMetadata } from '../store/index.ts';

export function usableRecord(stored: string | null | undefined): FileMetadata | null {
  const record = parseStoredMetadata(stored);
  return hasUsableMetadata(record) ? record : null;
}

/** Whether the picture comes from a maker of cameras that take lenses, and not from a phone or a scanner. */
export const isFromCamera = ({ cameraMake }: FileMetadata) => cameraMakerOf(cameraMake) !== null;
