/*
 * Reports the median time from the arrow key until the editor's picture has a width.
 */
import { timeEditor } from './editorRun.ts';
import type { Figure } from './figure.ts';

export const figure: Figure = {
  name: 'Editor: key to the first picture of 45 MP',
  atMost: 0.3,
  measure: async () => ({ seconds: (await timeEditor()).firstPicture }),
};
