// An HLG NEF becomes an HDR HEIF in the camera maker's SDK, which knows only some of our adjustments.
import { isNefPath } from '../decoding/fileKinds.ts';

/** Stands in the error of an export whose edit needs more than the SDK can do. */
export const HLG_HEIF_INCOMPATIBLE_EDITS = 'HLG_HEIF_INCOMPATIBLE_EDITS';
export const isHlgHeifIncompatibleEdits = (message: string) => message.includes(HLG_HEIF_INCOMPATIBLE_EDITS);

const HLG_HEIF_ALLOWED_SLIDER_KEYS = [
  'exposure',
  'contrast',
  'highlights',
  'shadows',
  'colorTone',
  'saturation',
  'temperature',
  'tint',
  'sharpness',
  'clarity',
  'rotation',
  'cropSize',
] as const;

export const isHlgHeifAllowedSliderKey = (key: string) =>
  HLG_HEIF_ALLOWED_SLIDER_KEYS.some((allowed) => allowed === key);

export const canUseHlgHeifExport = (filePath: string, isHlgSource: boolean, engine: string) =>
  isNefPath(filePath) && isHlgSource && engine === 'nikon-sdk';

/** For a file's `profile` or `colorTransfer`, and for the Picture Control of an edit. */
export const isHlgLikeValue = (value: unknown) => typeof value === 'string' && /hlg/i.test(value);
