import type { LabelKey } from '../../../i18n/index.ts';
import type { ShotExifDraft } from '../../../state/index.ts';

export type Axis = keyof ShotExifDraft;

/** What pictures were taken with, a column each. */
export const SHOT_EXIF: readonly { axis: Axis; label: LabelKey }[] = [
  { axis: 'focalLength', label: 'shotExif.focalLength' },
  { axis: 'aperture', label: 'shotExif.aperture' },
  { axis: 'exposureTime', label: 'shotExif.exposureTime' },
  { axis: 'iso', label: 'shotExif.iso' },
  { axis: 'focusDistance', label: 'shotExif.focusDistance' },
];
