import { tagButtonStyle } from '../../common/library/tagStyle.ts';

/** For a tag that the desktop no longer defines. */
export const UNKNOWN_TAG_COLOR = '#52525b';

export function paintAsTag(chip: HTMLElement, tagColor: string): HTMLElement {
  const { background, color } = tagButtonStyle(tagColor);
  chip.style.backgroundColor = background;
  chip.style.color = color;
  return chip;
}
