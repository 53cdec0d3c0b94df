/*
 * Has the `jpegs` run, which also times its reference, measured in a separate process.
 */
import type { Figure } from './figure.ts';
import { inOwnProcess } from './thumbnailRun.ts';

export const figure: Figure = {
  name: 'Thumbnails of 400 JPEGs of 8 MP',
  against: 'a bare loop of sharp',
  atMost: 1.18,
  measure: () => inOwnProcess('jpegs'),
};
