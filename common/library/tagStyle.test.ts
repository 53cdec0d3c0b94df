import { expect, it } from 'vitest';
import { CUSTOM_TAG_COLORS } from './customTags.ts';
import { customTagTextColor } from './tagStyle.ts';

it('writes dark on the light colours only', () => {
  const isDark = (color: string) => customTagTextColor(color) === '#111827';
  expect([...CUSTOM_TAG_COLORS, '#FFFFFF', '#000000', 'yellow'].filter(isDark)).toEqual([
    '#eab308',
    '#84cc16',
    '#FFFFFF',
  ]);
});
