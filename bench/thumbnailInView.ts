/*
 * Has the `inView` run measured in a process of its own.
 */
import type { Figure } from './figure.ts';
import { inOwnProcess } from './thumbnailRun.ts';

export const figure: Figure = {
  name: 'Thumbnail in view while 50,000 wait',
  atMost: 0.3,
  measure: () => inOwnProcess('inView'),
};
