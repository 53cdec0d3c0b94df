import { normalizeCustomTagColor } from './customTags.ts';

const DARK_TEXT = '#111827';
const LIGHT_TEXT = '#ffffff';

/** The text that can be read on a tag's colour. */
export function customTagTextColor(color: string): string {
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((at) =>
    Number.parseInt(normalizeCustomTagColor(color).slice(at, at + 2), 16),
  );
  return (0.299 * red + 0.587 * green + 0.114 * blue) / 255 > 0.62 ? DARK_TEXT : LIGHT_TEXT;
}

/** How everything looks that stands for a tag. */
export function tagButtonStyle(color: string) {
  const text = customTagTextColor(color);
  return {
    background: color,
    color: text,
    // Some colours lie between light and dark: a faint edge sets the letters off.
    textShadow: text === LIGHT_TEXT ? '0 0 2px rgb(0 0 0 / 65%)' : undefined,
  };
}
