/*
 * Works out by how many degrees a picture should be turned, judging by the straight lines found in
 * it. Lines near level and lines near upright become two sets of offsets weighted by length. The
 * heavier set wins, and its weighted median is the angle. A confidence score then damps that
 * angle, or drops it to 0 when the evidence is too thin.
 */
import { clampUnit } from '../../common/base/numbers.ts';
import {
  leanOf,
  sliderValueOf,
  totalWeightOf,
  type UprightLine,
  type Weighted,
  weightedMedian,
} from './lines.ts';

const ROTATION_AXIS_TOLERANCE_DEG = 20;
const MIN_ROTATION_CONFIDENCE = 0.18;
const MIN_AUTO_ROTATION_DEG = 0.2;
const MAX_AUTO_ROTATION_DEG = 20;

/** The angle that levels the stronger of the two families of lines, damped where the evidence is thin. */
export function rotationFromLines(lines: readonly UprightLine[], longEdge: number): number {
  const candidatesBy = (offsetOf: (line: UprightLine) => number) =>
    lines
      .map((line) => ({ value: offsetOf(line), weight: line.length }))
      .filter(({ value }) => Math.abs(value) <= ROTATION_AXIS_TOLERANCE_DEG);
  const horizontal = candidatesBy(({ angleDeg }) => angleDeg);
  const vertical = candidatesBy(leanOf);
  console.log(`[upright] horizontal ${describe(horizontal)}; vertical ${describe(vertical)}`);

  // A tie goes to the horizontal set, so without any candidates the chosen set is empty and the
  // answer is 0 before a median is sought.
  const used = totalWeightOf(vertical) > totalWeightOf(horizontal) ? vertical : horizontal;
  if (used.length === 0) return 0;
  const offset = weightedMedian(used);
  const support = totalWeightOf(used);
  const dominance = support / Math.max(totalWeightOf([...horizontal, ...vertical]), 1);
  // One line of 400 at 2° with a long edge of 512 scores 0.35 × 1/6 + 0.45 × 400/716.8 + 0.2 =
  // 0.51. The angle shrinks to 2 × (0.45 + 0.55 × 0.51) = 1.46, a slider value of 1.5.
  const confidence = clampUnit(
    0.35 * clampUnit(used.length / 6) +
      0.45 * clampUnit(support / Math.max(1.4 * longEdge, 1)) +
      0.2 * clampUnit((dominance - 0.5) / 0.35),
  );
  const axis = used === vertical ? 'vertical' : 'horizontal';
  console.log(`[upright] axis=${axis} offset=${offset.toFixed(2)} confidence=${confidence.toFixed(2)}`);

  if (confidence < MIN_ROTATION_CONFIDENCE) return 0;
  return sliderValueOf(offset * (0.45 + 0.55 * confidence), MIN_AUTO_ROTATION_DEG, MAX_AUTO_ROTATION_DEG);
}

function describe(candidates: readonly Weighted[]): string {
  const heaviest = candidates
    .toSorted((a, b) => b.weight - a.weight)
    .slice(0, 5)
    .map(({ value, weight }) => `${value.toFixed(1)}°/${weight.toFixed()}`);
  return `count=${candidates.length} weight=${totalWeightOf(candidates).toFixed()} [${heaviest.join(' ')}]`;
}
