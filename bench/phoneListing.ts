/*
 * Reports the second listing of the sequence, asked after a file was deleted.
 */
import type { Figure } from './figure.ts';
import { timePhoneRequests } from './phoneRequests.ts';

export const figure: Figure = {
  name: 'List 100,000 files for a phone',
  atMost: 1,
  measure: async () => ({ seconds: (await timePhoneRequests()).listing }),
};
