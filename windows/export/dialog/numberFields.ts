import { parseTypedNumber } from '../../../common/base/numbers.ts';
import {
  clampExportCustomPx,
  clampExportTargetSizeMb,
  EXPORT_CUSTOM_PX_MIN,
  EXPORT_TARGET_SIZE_MB_MIN,
} from '../../../common/export/exportSettings.ts';

const NUMBER_FIELDS = {
  customPx: { foreignCharacters: /\D/g, min: EXPORT_CUSTOM_PX_MIN, clamp: clampExportCustomPx },
  targetSizeMb: {
    foreignCharacters: /[^\d.]/g,
    min: EXPORT_TARGET_SIZE_MB_MIN,
    clamp: clampExportTargetSizeMb,
  },
};

export type NumberKey = keyof typeof NUMBER_FIELDS;

/**
 * The text that stays in the field, and its value. A number that is too small has no value yet: more digits may follow.
 */
export function typedNumber(key: NumberKey, input: string): { text: string; value: number | null } {
  const { foreignCharacters, min, clamp } = NUMBER_FIELDS[key];
  const text = input.normalize('NFKC').replace(',', '.').replace(foreignCharacters, '');
  const number = parseTypedNumber(text) ?? 0;
  return { text, value: number >= min ? clamp(number) : null };
}

/** A text without a number keeps the current value. */
export const committedNumber = (key: NumberKey, text: string, current: number) =>
  NUMBER_FIELDS[key].clamp(parseTypedNumber(text), current);
