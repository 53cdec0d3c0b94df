/*
 * Draws synthetic edges of known slant and strength, then checks which straightening the horizon
 * search gives for each.
 */
import { expect, it } from 'vitest';
import { horizonAngleOf } from './horizon.ts';

const [WIDTH, HEIGHT] = [256, 171];

/** One soft edge through the middle, turned clockwise from level. */
function pictureWithEdge(degrees: number, contrast: number): Uint8ClampedArray {
  const radians = (degrees * Math.PI) / 180;
  return Uint8ClampedArray.from({ length: WIDTH * HEIGHT * 4 }, (_, index) => {
    const [x, y] = [((index >> 2) % WIDTH) - WIDTH / 2, Math.floor((index >> 2) / WIDTH) - HEIGHT / 2];
    return 128 + contrast * Math.tanh((y * Math.cos(radians) - x * Math.sin(radians)) / 1.5);
  });
}

// An upright edge at 93° leans by 3°. 45° lies outside both searched ranges, and contrast 4 stays
// below the gradient threshold.
it.each([
  [-5, 120, -5],
  [5, 120, 5],
  [93, 120, 3],
  [45, 120, 0],
  [5, 4, 0],
])('levels an edge at %d° with contrast %d by %d°', (degrees, contrast, angle) => {
  expect(horizonAngleOf(pictureWithEdge(degrees, contrast), WIDTH, HEIGHT)).toBe(angle);
});
