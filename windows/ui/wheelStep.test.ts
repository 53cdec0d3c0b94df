import { expect, it } from 'vitest';
import { wheelStep } from './wheelStep.ts';

interface Series {
  /** Pixels of each event. */
  deltas: number[];
  everyMs: number;
  deltaMode?: number;
  ctrlKey?: boolean;
}

const times = (count: number, delta: number) => Array<number>(count).fill(delta);

/** Two fingers, or one on a Magic Mouse: they speed up, leave, and the movement runs out by itself. */
const flick = [1, 3, 8, 15, 26, 38, 47, 52, 49, 44, 40, 36, 32, 29, 26, 23, 21, 18, 16, 14, 13, 11, 10, 9];
const runningOut = [8, 7, 6, 5, 5, 4, 4, 3, 3, 2, 2, 2, 1, 1, 1, 1, 1, 1, 0];

let time = 0;

/** The steps of each series are counted by themselves: a second passes between them. */
function stepsOf({ deltas, everyMs, deltaMode = 0, ctrlKey = false }: Series): number[] {
  time += 1000;
  return deltas
    .map((deltaY) => {
      time += everyMs;
      return wheelStep({ deltaY, deltaMode, ctrlKey, timeStamp: time });
    })
    .filter((step) => step !== 0);
}

it.each<[string, Series, steps: number[]]>([
  ['each notch on Windows, however fast', { deltas: times(6, 100), everyMs: 12 }, times(6, 1)],
  ['each notch on Linux', { deltas: times(6, -53), everyMs: 30 }, times(6, -1)],
  [
    'each notch where Windows scrolls by pages',
    { deltas: times(3, 1), everyMs: 30, deltaMode: 2 },
    [1, 1, 1],
  ],
  ['each notch of a slow wheel on a Mac', { deltas: times(5, -4.000244140625), everyMs: 150 }, times(5, -1)],
  ['a flick on a trackpad', { deltas: [...flick, ...runningOut], everyMs: 16 }, times(9, 1)],
  ['the last of its movement, which comes late', { deltas: times(4, 1), everyMs: 120 }, []],
  ['a finger that trembles on a Magic Mouse', { deltas: [1, -1, 2, -1, 1, -2, 1], everyMs: 16 }, []],
  ['fingers that turn back', { deltas: [...times(5, 12), ...times(5, -12)], everyMs: 16 }, [1, -1]],
  ['fingers that move sideways', { deltas: times(30, -0), everyMs: 16 }, []],
  // Fingers that enlarge to twice the size report 69 pixels.
  ['fingers that move apart', { deltas: times(46, -1.5), everyMs: 16, ctrlKey: true }, times(6, -1)],
])('takes steps for %s', (_what, series, steps) => {
  expect(stepsOf(series)).toEqual(steps);
});
