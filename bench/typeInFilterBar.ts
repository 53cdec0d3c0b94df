/*
 * Finds the longest hold while a name is typed and retyped.
 */
import type { Figure } from './figure.ts';
import { longestHold } from './filterBar.ts';

/**
 * The prototype's setter goes past one that a page framework may have put on the field itself.
 */
const findField = `
  const field = document.querySelector('section input:not([type])');
  const setText = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value').set;`;

/**
 * Rounds 0 to 3 give 'd', 'ds', 'dsc' and 'dsc_'; round 4 starts over.
 */
const typeLetter = `
  setText.call(field, 'dsc_'.slice(0, 1 + round % 4));
  field.dispatchEvent(new InputEvent('input', { bubbles: true }));`;

export const figure: Figure = {
  name: 'Type a name into the filter bar, over 100,000 files',
  // At most one frame is dropped.
  atMost: 2 / 60,
  measure: async () => ({ seconds: await longestHold(findField, typeLetter) }),
};
