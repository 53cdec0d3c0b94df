import { expect, it } from 'vitest';
import { contract } from './index.ts';

// A name that two families share would silently replace the first one's method.
it('has every method once, on a channel of its own', () => {
  const methods = Object.values(contract);
  const ofKind = (kind: string) => methods.filter((method) => method.kind === kind).length;

  expect([ofKind('request'), ofKind('notice'), ofKind('event')]).toEqual([247, 20, 63]);
  expect(new Set(methods.map((method) => method.channel)).size).toBe(330);
});
