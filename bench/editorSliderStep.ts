/*
 * Reports the median script time of the editor's slider steps, without the painting that follows.
 */
import { timeEditor } from './editorRun.ts';
import type { Figure } from './figure.ts';

export const figure: Figure = {
  name: 'Editor: script of a slider step',
  atMost: 0.004,
  measure: async () => ({ seconds: (await timeEditor()).sliderStep }),
};
