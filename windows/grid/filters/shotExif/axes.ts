import type { LabelKey } from '../../../i18n/index.ts';
import type { ShotExifDraft } from '../../../state/index.ts';

export type Axis = keyof ShotExifDraft;

/** The shooting settings that can be filtered by, in column order. */
export const AXIS_ORDER: readonly { axis: Axis; label: LabelKey }[] = [
  { axis: 'focalLength', label: 'shotExif.focalLength' },
  { axis: 'aperture', label: 'shotExif.aperture' },
  { axis: 'exposureTime', label: 'shotExif.exposureTime' },
  { axis: 'iso', label: 'shotExif.iso' },
  { axis: 'focusDistance', label: 'shotExif.focusDistance' },
];
