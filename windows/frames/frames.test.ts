import { expect, it } from 'vitest';
import { afterWheel, WHOLE_PICTURE } from './builtIn/zoomView.ts';
import { buildDaVinciFrameBaseName } from './extractRequests.ts';

it.for([
  ['A001C003.R3D', 12.5, 'A001C003_frame_0000000013'],
  ['clip.tar.gz', -3, 'clip.tar_frame_0000000000'],
  ['.mov', 12_345_678_901, 'frame_frame_12345678901'],
] as const)('names the still of %s at frame %d', ([fileName, frame, expected]) => {
  expect(buildDaVinciFrameBaseName(fileName, frame)).toBe(expected);
});

it('zooms about the pointer, and comes back to the whole picture', () => {
  const pointer = { x: 100, y: 50 };
  const turn = (...steps: number[]) =>
    steps.reduce((view, step) => afterWheel(view, step, pointer), WHOLE_PICTURE);
  expect(turn(-1, -1)).toEqual({ zoom: 1.6, pan: { x: expect.closeTo(-60), y: expect.closeTo(-30) } });
  expect(turn(-1, -1, -1, 1, 1, 1)).toEqual(WHOLE_PICTURE);
});
