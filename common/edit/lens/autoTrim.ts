/** A geometric correction can leave an empty border. The trim is the centred rectangle that hides it. */
import { clamp } from 'es-toolkit';
import type { Rectangle } from '../../base/rectangle.ts';
import {
  type LensCorrectionProfile,
  lensfunCorrectionsIncludeGeometry,
  sampleLensCorrectionProfile,
} from './profile.ts';

/** All margins are fractions of a side. */
const LENSFUN_AUTO_TRIM_SAFETY_MARGIN = 0.005;
const NEGLIGIBLE_MARGIN = 0.001;
const MAX_TRIM_MARGIN = 0.49;
const MAX_SEARCHED_MARGIN = 0.5 - 1e-6;
const BISECTION_STEPS = 24;
const STEPS_ALONG_A_SIDE = 32;

const NO_TRIM: Readonly<Rectangle> = Object.freeze({ x: 0, y: 0, w: 1, h: 1 });

/** The search reads thousands of positions, and the live view asks at every draw. */
const trims = new WeakMap<LensCorrectionProfile, Readonly<Rectangle>>();

/** In fractions of the image. The margin is the same on all sides, so quarter turns don't change it. */
export function computeLensfunAutoTrimRect(
  profile: LensCorrectionProfile | null | undefined,
): Readonly<Rectangle> {
  if (!profile || profile.gridSize < 2 || !lensfunCorrectionsIncludeGeometry(profile.availableCorrections))
    return NO_TRIM;
  const trim = trims.get(profile) ?? trimOf(findLensfunCenteredTrimMargin(profile));
  trims.set(profile, trim);
  return trim;
}

/** The user's crop is meant inside the trimmed frame; this gives it in the whole one. */
export function applyLensfunAutoTrimToCropRect(crop: Rectangle, trim: Rectangle): Rectangle {
  if (trim.x === 0 && trim.y === 0 && trim.w === 1 && trim.h === 1) return crop;
  return {
    x: clamp(trim.x + crop.x * trim.w, 0, 1),
    y: clamp(trim.y + crop.y * trim.h, 0, 1),
    w: clamp(crop.w * trim.w, 0, 1),
    h: clamp(crop.h * trim.h, 0, 1),
  };
}

function trimOf(margin: number | null): Readonly<Rectangle> {
  if (margin === null || margin <= NEGLIGIBLE_MARGIN) return NO_TRIM;
  const safe = Math.min(MAX_TRIM_MARGIN, margin + LENSFUN_AUTO_TRIM_SAFETY_MARGIN);
  return { x: safe, y: safe, w: 1 - 2 * safe, h: 1 - 2 * safe };
}

/** Null when not even the centre comes from inside the source. */
function findLensfunCenteredTrimMargin(profile: LensCorrectionProfile): number | null {
  if (isLensfunCenteredTrimValid(profile, 0)) return 0;
  if (!isLensfunCenteredTrimValid(profile, MAX_SEARCHED_MARGIN)) return null;
  let tooSmall = 0;
  let enough = MAX_SEARCHED_MARGIN;
  for (let step = 0; step < BISECTION_STEPS; step++) {
    const middle = (tooSmall + enough) / 2;
    if (isLensfunCenteredTrimValid(profile, middle)) enough = middle;
    else tooSmall = middle;
  }
  return enough;
}

function isLensfunCenteredTrimValid(profile: LensCorrectionProfile, margin: number): boolean {
  const isValid = (u: number, v: number) => isLensfunProfileUvValid(profile, u, v);
  const far = 1 - margin;
  for (let step = 0; step <= STEPS_ALONG_A_SIDE; step++) {
    const along = margin + ((1 - 2 * margin) * step) / STEPS_ALONG_A_SIDE;
    if (!(isValid(along, margin) && isValid(along, far) && isValid(margin, along) && isValid(far, along)))
      return false;
  }
  return isValid(0.5, 0.5);
}

/** Whether all three colours of a position come from inside the source. */
function isLensfunProfileUvValid(profile: LensCorrectionProfile, u: number, v: number): boolean {
  const { mapA, mapB } = sampleLensCorrectionProfile(profile, u, v);
  return [...mapA, mapB[0], mapB[1]].every((coordinate) => coordinate >= 0 && coordinate <= 1);
}
