import type { AfPoint } from '../../../common/metadata/fileMetadata.ts';
import { type Directory, dataOf } from '../../containers/index.ts';
import { focusPoint } from './focusPoint.ts';

const FOCUS_INFORMATION = 0x00b7;

/** Where each version keeps six numbers: the size of the image, the centre of the box and its size. */
const COORDINATES: Record<string, number> = {
  '0100': 0x10,
  '0101': 0x46,
  '0300': 0x2a,
  '0301': 0x2a,
  '0400': 0x3e,
  '0401': 0x3e,
  '0402': 0x3e,
};

const AREA_MODES: Record<number, string> = {
  128: 'Single',
  129: 'Auto (41 points)',
  130: 'Subject Tracking (41 points)',
  131: 'Face Priority (41 points)',
  192: 'Pinpoint',
  193: 'Single',
  194: 'Dynamic',
  195: 'Wide (S)',
  196: 'Wide (L)',
  197: 'Auto',
  198: 'Auto (People)',
  199: 'Auto (Animal)',
  200: 'Normal-area AF',
  201: 'Wide-area AF',
  202: 'Face-priority AF',
  203: 'Subject-tracking AF',
  204: 'Dynamic Area (S)',
  205: 'Dynamic Area (M)',
  206: 'Dynamic Area (L)',
  207: '3D-tracking',
  208: 'Wide (C1/C2)',
};

/** Cameras with a mirror number the modes of their live view separately. */
const LIVE_VIEW_MODES: Record<number, string> = {
  0: 'Contrast-detect',
  1: 'Contrast-detect (normal area)',
  2: 'Contrast-detect (wide area)',
  3: 'Contrast-detect (face priority)',
  4: 'Contrast-detect (subject tracking)',
};

/** Null where the camera names only points of its own grid, as one does that focuses through its mirror. */
export function readNikonFocusPoint(note: Directory): AfPoint | null {
  const data = dataOf(note, FOCUS_INFORMATION);
  const version = data?.toString('latin1', 0, 4) ?? '';
  const first = COORDINATES[version];
  if (!data || !first || data.length < first + 12) return null;
  const hasCoordinates = version.startsWith('01') ? data[4] === 1 : data[7] === 1;
  if (!hasCoordinates) return null;

  const numberAt = (index: number) =>
    note.tiff.isLittleEndian ? data.readUInt16LE(first + index * 2) : data.readUInt16BE(first + index * 2);
  const mode = data.readUInt8(5);
  return focusPoint(
    [numberAt(0), numberAt(1)],
    [numberAt(2), numberAt(3)],
    [numberAt(4), numberAt(5)],
    AREA_MODES[mode] ?? LIVE_VIEW_MODES[mode],
  );
}
