import { type FileMetadata, hasUsableMetadata } from '../../common/metadata/fileMetadata.ts';
import { parseStoredMetadata } from '../store/index.ts';

export function usableRecord(stored: string | null | undefined): FileMetadata | null {
  const record = parseStoredMetadata(stored);
  return hasUsableMetadata(record) ? record : null;
}

const CAMERA_MAKERS = /nikon|sony|fuji|panasonic|leica|canon|olympus|om digital|om system|pentax|ricoh/i;

/** Whether the picture comes from a maker of cameras that take lenses, and not from a phone or a scanner. */
export const isFromCamera = ({ cameraMake }: FileMetadata) => CAMERA_MAKERS.test(cameraMake ?? '');
