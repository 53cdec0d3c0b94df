/*
 * Runs the pool against real processes of a small script written to a temporary folder. The script
 * answers ordinary work with its own process id after 50 ms, so the tests can tell from the
 * answers which process was used again and which was replaced. The orders to crash or hang give no
 * answer at all.
 */
import { writeFileSync } from 'node:fs';
import path from 'node:path';
import { expect, it, vi } from 'vitest';
import { makeTemporaryFolder } from '../../common/testing/temporaryFolder.ts';
import { HelperPool } from './helperPool.ts';
import type { PoolOptions } from './processPool.ts';

const folder = makeTemporaryFolder();
const script = path.join(folder, 'helper.mjs');
writeFileSync(
  script,
  `process.on('message', ({ order }) => {
    if (order === 'crash') process.exit(1);
    if (order === 'hang') for (;;);
    setTimeout(() => process.send(process.pid), 50);
  });`,
);
const poolOf = (size: number, options?: Partial<PoolOptions<number>>) =>
  new HelperPool<{ order: string }, number>(script, { size, idleMs: 10_000, ...options });
const inTime = { timeoutMs: 10_000 };
/**
 * Signal 0 sends nothing and only asks whether the process exists; ESRCH means that it does not.
 */
const isGone = (pid: number) => expect(() => process.kill(pid, 0)).toThrow('ESRCH');

it('fails only the question that brings a process down', async () => {
  const pool = poolOf(1);
  const first = await pool.ask({ order: 'work' }, inTime);
  const answers = await Promise.allSettled([
    pool.ask({ order: 'crash' }, inTime),
    pool.ask({ order: 'work' }, inTime),
    pool.ask({ order: 'hang' }, { timeoutMs: 500 }),
    pool.ask({ order: 'work' }, inTime),
    pool.ask({ order: 'hang' }, { ...inTime, signal: AbortSignal.timeout(500) }),
    pool.ask({ order: 'work' }, inTime),
  ]);
  expect(answers.map(({ status }) => status)).toEqual([
    'rejected',
    'fulfilled',
    'rejected',
    'fulfilled',
    'rejected',
    'fulfilled',
  ]);
  expect(answers).not.toContainEqual({ status: 'fulfilled', value: first });
});

it('keeps so many processes at work, and none when there is nothing to do', async () => {
  const pool = poolOf(2, { idleMs: 300 });
  const asked = Array.from({ length: 6 }, () => pool.ask({ order: 'work' }, inTime));
  const processes = [...new Set(await Promise.all(asked))];
  expect(processes).toHaveLength(2);
  await vi.waitFor(() => {
    for (const pid of processes) isGone(pid);
  }, 10_000);
});

it('counts a question as cancelled once its process is gone', async () => {
  const pool = poolOf(1);
  const first = await pool.ask({ order: 'work' }, inTime);
  const asked = pool.ask({ order: 'hang' }, { ...inTime, signal: AbortSignal.timeout(100) });
  await expect(asked).rejects.toThrow();
  // Checked without waiting: the pool awaits the end of the process before it rejects.
  isGone(first);
});

it('keeps no more idle processes than it may', async () => {
  const pool = poolOf(2, { mostIdle: 1 });
  const both = () => Promise.all([1, 2].map(() => pool.ask({ order: 'work' }, inTime)));
  const [first, second] = [await both(), await both()];
  // The first answer finds no idle process and its process is kept; the second finds one, which is
  // the limit, and its process is ended. The next round reuses one and starts one.
  expect(first.filter((pid) => second.includes(pid))).toHaveLength(1);
});

it('asks no process again that is to end after its answer', async () => {
  const pool = poolOf(1, { endsAfter: () => true });
  const first = await pool.ask({ order: 'work' }, inTime);
  expect(await pool.ask({ order: 'work' }, inTime)).not.toBe(first);
  await vi.waitFor(() => isGone(first), 10_000);
});
