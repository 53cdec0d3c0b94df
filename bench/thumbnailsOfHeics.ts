/*
 * Has the `heics` run measured in a process of its own.
 */
import type { Figure } from './figure.ts';
import { inOwnProcess } from './thumbnailRun.ts';

export const figure: Figure = {
  name: 'Thumbnails of 120 HEICs of a phone',
  atMost: 20,
  measure: () => inOwnProcess('heics'),
};
