/*
 * Starts 10,000 calls from the page at once and answers the seconds until the last of them has
 * been answered.
 */
import { inPage } from './application.ts';
import type { Figures } from './figure.ts';

const requests = `(async () => {
  const start = performance.now();
  await Promise.all(Array.from({ length: 10000 }, () => vexaAPI.getExternalApps()));
  return (performance.now() - start) / 1000;
})()`;

export const figures = {
  smallRequests: {
    name: '10,000 small requests of a page',
    atMost: 1,
    measure: async () => ({ value: await inPage(requests) }),
  },
} satisfies Figures;
