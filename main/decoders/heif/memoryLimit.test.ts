/*
 * Checks the order in which a limit of 10 bytes starts jobs that end only when the test ends them.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { MemoryLimit } from './memoryLimit.ts';

it('begins what fits, in order, and lets go what is too much for it alone', async () => {
  const limit = new MemoryLimit(() => 10);
  const log: string[] = [];
  const ends = new Map<string, (reason?: Error) => void>();
  const run = (name: string, bytes: number) =>
    limit.run(bytes, () => {
      log.push(name);
      return new Promise<void>((resolve, reject) => {
        ends.set(name, (error) => (error ? reject(error) : resolve()));
      });
    });
  // `a` and `b` take 8. `c` would still fit, but waits its turn behind `huge`.
  const all = Promise.allSettled([run('a', 4), run('b', 4), run('huge', 50), run('c', 1)]);
  await nextTurn();
  expect(log).toEqual(['a', 'b']);
  // A failure gives its 4 bytes back too, yet `huge` has to wait for `b` as well: 4 + 50 is over
  // 10.
  ends.get('a')?.(new Error('damaged'));
  await nextTurn();
  expect(log).toEqual(['a', 'b']);
  ends.get('b')?.();
  await nextTurn();
  expect(log).toEqual(['a', 'b', 'huge']);
  ends.get('huge')?.();
  await nextTurn();
  expect(log).toEqual(['a', 'b', 'huge', 'c']);
  ends.get('c')?.();
  expect((await all).map(({ status }) => status)).toEqual(['rejected', ...Array(3).fill('fulfilled')]);
});
