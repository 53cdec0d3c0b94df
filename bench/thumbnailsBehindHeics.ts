/*
 * Has the `jpegsBehindHeics` run measured in a process of its own.
 */
import type { Figure } from './figure.ts';
import { inOwnProcess } from './thumbnailRun.ts';

export const figure: Figure = {
  name: 'Thumbnails of 50 JPEGs that wait behind 1,000 HEICs',
  atMost: 4,
  measure: () => inOwnProcess('jpegsBehindHeics'),
};
