/*
 * Reports the longest delay during the whole sequence of phone requests, not just the listing.
 */
import type { Figure } from './figure.ts';
import { timePhoneRequests } from './phoneRequests.ts';

export const figure: Figure = {
  name: 'Hold the main loop while a phone lists 100,000 files',
  atMost: 0.1,
  measure: async () => ({ seconds: (await timePhoneRequests()).held }),
};
