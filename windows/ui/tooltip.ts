/** Gives any element a tooltip, with the keys that do the same. */
export const tooltip = (text: string, shortcut?: string) => ({
  'data-tooltip': text,
  'data-shortcut': shortcut,
});

/** Shows an element's own text in full, but only while there is no room for all of it. */
export const tooltipWhenCut = { 'data-tooltip-when-cut': '' };
