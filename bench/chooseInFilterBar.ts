/*
 * Gives `longestHold` two scripts, one that opens a list of options and one that clicks the first
 * of them.
 */
import type { Figure } from './figure.ts';
import { longestHold } from './filterBar.ts';

/**
 * Counts on the lens button being the fourth, and on `lens` staying in scope for the click.
 */
const openLenses = `
  document.querySelectorAll('section button[popovertarget]')[3].click();
  while (!document.querySelector('[role="option"]')) await rest(20);
  const lens = document.querySelector('[role="option"]');`;

export const figure: Figure = {
  name: 'Choose a lens in the filter bar, over 100,000 files',
  atMost: 0.06,
  measure: async () => ({ seconds: await longestHold(openLenses, 'lens.click();') }),
};
