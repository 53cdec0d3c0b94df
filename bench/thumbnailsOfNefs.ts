/*
 * Has the `nefs` run measured in a process of its own.
 */
import type { Figure } from './figure.ts';
import { inOwnProcess } from './thumbnailRun.ts';

export const figure: Figure = {
  name: 'Thumbnails of 600 NEFs',
  atMost: 4,
  measure: () => inOwnProcess('nefs'),
};
