/*
 * Checks which frames an interval picks from a clip, and what capture time and camera data they
 * take over. Conversion to the local zone is tested through buildVideoExtractMetadata, on whose
 * result buildDaVinciFrameMetadata then adds the frame's offset. Reading and showing times in
 * minutes and seconds is tested apart from clips.
 */
import { expect, it, vi } from 'vitest';
import { buildDaVinciFrameMetadata, buildVideoExtractMetadata, clipTimingOf } from './clipMetadata.ts';
import { addVideoSourceTime, formatTime, parseTimeInput } from './clipTime.ts';
import { calculateVideoFramePositions } from './framePositions.ts';

// A clip of 30 s at 25 fps ends with frame 749, so the step at 30 s, frame 750, is left out; with
// 40 s it is in. Overlapping ranges share frames 150 and 300, which come once. 12.34 s * 29.97 is
// 369.8, rounded to 370.
it.for<[bounds: string, fps: number, durationSec: number, frames: number[]]>([
  ['', 25, 30, [0, 125, 250, 375, 500, 625]],
  ['0-30', 25, 40, [0, 125, 250, 375, 500, 625, 750]],
  ['0-10 5-15', 30, 60, [0, 150, 300, 450]],
  ['12.34-12.34', 29.97, 60, [370]],
  ['9-3 60-60 NaN-9', 30, 60, []],
  ['0-0', 30, 0, []],
])('takes frames every 5 s of "%s" at %d fps from %d s', ([bounds, fps, durationSec, frames]) => {
  // An empty text gives no ranges, which stands for the whole clip.
  const ranges = [...bounds.matchAll(/(\S+)-(\S+)/g)].map(([, start, end]) => ({
    startSec: Number(start),
    endSec: Number(end),
  }));
  const positions = calculateVideoFramePositions({ ranges, intervalSec: 5, fps, durationSec });
  expect(positions.map(({ frameNumber }) => frameNumber)).toEqual(frames);
});

// Fractions carry over: 0.9 s and 0.2 s make one second and 100000 microseconds. Digits after the
// sixth are cut, not rounded. February 30 rolls over to March 1, from which -0.25 s leads back to
// February 29.
it.for([
  ['2024:05:06 10:20:30', 1.5, '2024-05-06T10:20:31.500000'],
  ['2024-05-06T23:59:59.9+09:00', 0.2, '2024-05-07T00:00:00.100000+09:00'],
  ['2024-05-06T10:20:30.1234569+0900', 0, '2024-05-06T10:20:30.123456+0900'],
  ['2024-02-30T00:00:00Z', -0.25, '2024-02-29T23:59:59.750000Z'],
  ['2024-05-06 10:20', 1, '2024-05-06 10:20'],
  ['0000:00:00 00:00:00', 1, '0000:00:00 00:00:00'],
  ['2024:05:06 10:20:30', Number.NaN, '2024:05:06 10:20:30'],
] as const)('%s and %d s is %s', ([time, seconds, expected]) => {
  expect(addVideoSourceTime(time, seconds)).toBe(expected);
});

// St. John's is 150 minutes behind UTC, which checks the sign, the half hour and the change of
// day. Only a readable time that ends in Z is converted.
it.for([
  ['2024-05-06T23:59:58.500000Z', 'Asia/Tokyo', '2024-05-07T08:59:58.500+09:00'],
  ['2024-05-06T01:00:00Z', 'America/St_Johns', '2024-05-05T22:30:00.000-02:30'],
  ['2024-05-06T23:59:58+02:00', 'Asia/Tokyo', '2024-05-06T23:59:58+02:00'],
  ['0000-00-00T00:00:00Z', 'Asia/Tokyo', '0000-00-00T00:00:00Z'],
] as const)('gives a still of %s, taken in %s, the time %s', ([creationTime, zone, expected]) => {
  vi.stubEnv('TZ', zone);
  expect(buildVideoExtractMetadata({ creationTime })).toEqual({ creationTime: expected });
  vi.unstubAllEnvs();
});

it.for(
  Object.entries({
    '1:30': 90,
    '90': 90,
    '2.9': 2,
    '1:3x': 63,
    '1:75': 135,
    '1:xx': 0,
    abc: 0,
    '': 0,
    '1:2:3': 1,
    '１：３０': 90,
  }),
)('reads the typed time "%s" as %d s', ([text, seconds]) => {
  expect(parseTimeInput(text)).toBe(seconds);
});

it('shows whole minutes and seconds', () => {
  expect([75.9, 3600, -5].map(formatTime)).toEqual(['1:15', '60:00', '0:00']);
});

// The ISO of 0 stays as a key with the value undefined, which toEqual ignores. A latitude of 0 is
// a real place and is kept.
it('hands on only the camera data that a clip has', () => {
  expect(buildVideoExtractMetadata({ cameraMake: '', iso: null, fps: '25' })).toBeUndefined();
  expect(
    buildDaVinciFrameMetadata(
      { iso: '0', latitude: 0, creationTime: '2024:05:06 10:20:30', orientation: 6 },
      2,
    ),
  ).toEqual({
    latitude: 0,
    creationTime: '2024-05-06T10:20:32.000000',
    orientation: 1,
  });
  expect(clipTimingOf({ fps: 'Unknown' })).toEqual({ fps: 30, durationSec: 0 });
});
