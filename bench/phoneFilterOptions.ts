/*
 * Runs the whole sequence of phone requests but reports only the one for filtered options.
 */
import type { Figure } from './figure.ts';
import { timePhoneRequests } from './phoneRequests.ts';

export const figure: Figure = {
  name: 'Filter options of 100,000 files for a phone',
  atMost: 0.3,
  measure: async () => ({ seconds: (await timePhoneRequests()).filterOptions }),
};
