/*
 * Reports what `inOwnProcess` measures under the name `mainLoop`, against a fixed limit.
 */
import type { Figure } from './figure.ts';
import { inOwnProcess } from './thumbnailRun.ts';

export const figure: Figure = {
  name: 'Main process held while it makes thumbnails',
  atMost: 0.05,
  measure: () => inOwnProcess('mainLoop'),
};
