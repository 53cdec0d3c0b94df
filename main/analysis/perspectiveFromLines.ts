import { clamp, sumBy } from 'es-toolkit';
import { clampUnit } from '../../common/base/numbers.ts';
import {
  leanOf,
  lineOf,
  round1,
  sliderValueOf,
  type UprightLine,
  type Weighted,
  weightedMedian,
} from './lines.ts';

const PERSPECTIVE_AXIS_TOLERANCE_DEG = 18;
const MIN_INTERSECTION_ANGLE_DEG = 4;
// In long edges of the picture.
const MAX_ORTHOGONAL_VANISHING_OFFSET_RATIO = 0.35;
const MIN_VANISHING_DISTANCE_RATIO = 1;
const MAX_VANISHING_DISTANCE_RATIO = 30;
const MIN_PERSPECTIVE_CONFIDENCE = 0.4;
const MIN_AUTO_PERSPECTIVE = 1.5;
const MAX_AUTO_PERSPECTIVE = 30;
/** A picture that is corrected in full looks as if it leant outwards. */
const AUTO_PERSPECTIVE_GAIN = 0.28;
/** The keystone that the renderer applies at a slider value of 100. */
const PERSPECTIVE_INTERNAL_GAIN = 0.2;

export interface VanishingPointEstimate {
  /** Its coordinate along the axis. */
  vp: number;
  intersections: number;
  spread: number;
  confidence: number;
}

/**
 * How strongly the lines converge once the picture is level, in the units of the keystone sliders: positive towards
 * the top and towards the left.
 */
export function perspectiveFromLines(lines: readonly UprightLine[], rotation: number, longEdge: number) {
  const levelled = lines.map((line) => turned(line, -rotation, longEdge / 2));
  const vertical = levelled.filter((line) => Math.abs(leanOf(line)) <= PERSPECTIVE_AXIS_TOLERANCE_DEG);
  const horizontal = levelled.filter(({ angleDeg }) => Math.abs(angleDeg) <= PERSPECTIVE_AXIS_TOLERANCE_DEG);
  return {
    transformH: perspectiveTransformFromEstimate(
      estimateVanishingPoint(horizontal, 'x', longEdge),
      longEdge,
      'H',
    ),
    transformV: perspectiveTransformFromEstimate(
      estimateVanishingPoint(vertical, 'y', longEdge),
      longEdge,
      'V',
    ),
  };
}

/** The line turned about the point (centre, centre), which becomes the origin. */
function turned(line: UprightLine, degrees: number, centre: number): UprightLine {
  const [cos, sin] = [Math.cos((degrees * Math.PI) / 180), Math.sin((degrees * Math.PI) / 180)];
  const xOf = (x: number, y: number) => cos * (x - centre) - sin * (y - centre);
  const yOf = (x: number, y: number) => sin * (x - centre) + cos * (y - centre);
  const { x1, y1, x2, y2 } = line;
  return lineOf({ x1: xOf(x1, y1), y1: yOf(x1, y1), x2: xOf(x2, y2), y2: yOf(x2, y2) });
}

function estimateVanishingPoint(
  lines: readonly UprightLine[],
  axis: 'x' | 'y',
  longEdge: number,
): VanishingPointEstimate | null {
  const votes = lines.flatMap((line, index) =>
    lines.slice(index + 1).flatMap((other) => voteOf(line, other, axis, longEdge) ?? []),
  );
  if (votes.length < 3) return null;

  const vp = weightedMedian(votes);
  const spread = weightedMedian(votes.map(({ value, weight }) => ({ value: Math.abs(value - vp), weight })));
  const confidence = clampUnit(
    0.25 * clampUnit(lines.length / 5) +
      0.35 * clampUnit(votes.length / 8) +
      0.2 * clampUnit(sumBy(lines, ({ length }) => length) / Math.max(2.5 * longEdge, 1)) +
      0.2 * (1 - clampUnit(spread / Math.max(0.35 * Math.abs(vp), longEdge))),
  );
  return { vp, intersections: votes.length, spread, confidence };
}

/** Where along the axis two lines meet, when a vanishing point can lie there. */
function voteOf(a: UprightLine, b: UprightLine, axis: 'x' | 'y', longEdge: number): Weighted | null {
  const difference = Math.abs(a.angleDeg - b.angleDeg) % 180;
  const acuteAngle = Math.min(difference, 180 - difference);
  if (acuteAngle < MIN_INTERSECTION_ANGLE_DEG) return null;

  const point = intersect(a, b);
  const along = Math.abs(point[axis]) / longEdge;
  const across = Math.abs(axis === 'x' ? point.y : point.x) / longEdge;
  if (across > MAX_ORTHOGONAL_VANISHING_OFFSET_RATIO) return null;
  if (along < MIN_VANISHING_DISTANCE_RATIO || along > MAX_VANISHING_DISTANCE_RATIO) return null;
  return { value: point[axis], weight: Math.min(a.length, b.length) * clampUnit(acuteAngle / 12) };
}

/** The lines must not be parallel. */
function intersect(a: UprightLine, b: UprightLine): { x: number; y: number } {
  const [ax, ay, bx, by] = [a.x2 - a.x1, a.y2 - a.y1, b.x2 - b.x1, b.y2 - b.y1];
  const t = ((b.x1 - a.x1) * by - (b.y1 - a.y1) * bx) / (ax * by - ay * bx);
  return { x: a.x1 + t * ax, y: a.y1 + t * ay };
}

export function perspectiveTransformFromEstimate(
  estimate: VanishingPointEstimate | null,
  longEdge: number,
  label: 'H' | 'V',
): number {
  if (!estimate) {
    console.log(`[upright] ${label} perspective skipped: no stable vanishing point`);
    return 0;
  }
  console.log(`[upright] ${label} ${JSON.stringify(estimate)}`);
  const { vp, confidence } = estimate;
  if (confidence < MIN_PERSPECTIVE_CONFIDENCE) return 0;
  const inFull = round1(clamp(-(longEdge * 100) / (PERSPECTIVE_INTERNAL_GAIN * vp), -100, 100));
  return sliderValueOf(
    inFull * AUTO_PERSPECTIVE_GAIN * confidence,
    MIN_AUTO_PERSPECTIVE,
    MAX_AUTO_PERSPECTIVE,
  );
}
