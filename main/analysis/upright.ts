/*
 * Turns the pixels of a picture into a rotation and two perspective values. Both exported
 * functions get their lines from the same detection, which checks the picture, asks the vision
 * helper for segments and converts them. Unusable pixel data gives no lines, but a failing helper
 * rejects the promise.
 */
import type { UprightDetectRequest, UprightResult } from '../../bridge/contract/autoCorrections.ts';
import { linesOf, type UprightLine } from './lines.ts';
import { perspectiveFromLines } from './perspectiveFromLines.ts';
import { rotationFromLines } from './rotationFromLines.ts';
import { askVision, millisecondsSince } from './visionHelper.ts';

/** How far the picture is tilted, and how strongly its lines converge. Zeros where that can't be told. */
export async function detectUpright(picture: UprightDetectRequest): Promise<UprightResult> {
  const start = performance.now();
  const lines = await detectLines(picture);
  // The rotation has to come first, because the perspective is estimated with it as an input.
  const rotation = rotationFromLines(lines, longEdgeOf(picture));
  const result = { rotation, ...perspectiveFromLines(lines, rotation, longEdgeOf(picture)) };
  console.log(`[upright] ${lines.length} lines, ${millisecondsSince(start)}ms: ${JSON.stringify(result)}`);
  return result;
}

/** In degrees. */
export async function detectRotation(picture: UprightDetectRequest): Promise<number> {
  return rotationFromLines(await detectLines(picture), longEdgeOf(picture));
}

const longEdgeOf = ({ width, height }: UprightDetectRequest) => Math.max(width, height);

async function detectLines(picture: UprightDetectRequest): Promise<UprightLine[]> {
  const { rgba, width, height } = picture;
  console.log(`[upright] start ${width}x${height}`);
  const hasSize = [width, height].every((side) => Number.isSafeInteger(side) && side > 0);
  // Four bytes per pixel: 512 x 341 needs exactly 698368. The sides are checked as well, since a
  // width of 0 with an empty buffer would pass the comparison of lengths.
  if (!hasSize || rgba.length !== width * height * 4) {
    console.warn(`[upright] mat create failed: ${rgba.length} bytes for ${width}x${height} pixels`);
    return [];
  }
  return linesOf(await askVision({ task: 'findSegments', picture }), longEdgeOf(picture));
}
