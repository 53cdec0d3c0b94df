/**
 * Converts positions between the edited picture, as it is shown, and the source, exactly as the renderer does.
 * Positions run from 0 to 1 from the top left. Geometry UV lies in between: after keystone, crop and turns, before the
 * lens map.
 */
import { mean } from 'es-toolkit';
import { clampUnit, isPositiveNumber } from '../base/numbers.ts';
import type { Rectangle } from '../base/rectangle.ts';
import {
  buildPerspectiveMatrix,
  inscribedScaleForRotation,
  isSideways,
  normalizeQuarterTurns,
} from './geometry.ts';
import { type LensCorrectionProfile, sampleBrushLensfunGreenUv } from './lens/profile.ts';
import { applyHomography, invertMat2, type Matrix3, type Point } from './matrix.ts';

interface Uv {
  readonly u: number;
  readonly v: number;
}

export interface BrushCoordinateOptions {
  sourceW: number;
  sourceH: number;
  /** The size of the canvas that shows the picture. */
  displayW: number;
  displayH: number;
  /** The crop that is drawn, inside the frame that the lens correction's trim leaves. */
  cropRect: Readonly<Rectangle>;
  /** The edit's quarter turns, which decide whether width and height are exchanged. */
  baseRotation90: number;
  /** The turns that are applied: none while the unedited picture is shown. */
  effectiveBaseRotation90: number;
  rotationDeg: number;
  autoCropEnabled: boolean;
  /** The keystone sliders, in percent. */
  transformH: number;
  transformV: number;
  lensfunProfile: LensCorrectionProfile | null;
}

const NEWTON_ITERATIONS = 14;
const MAX_NEWTON_STEP = 0.15;
/** In source pixels. Over so short a distance the mapping is as good as linear. */
const MAX_PROBE_LENGTH = 8;

function getBrushDisplaySize(sourceW: number, sourceH: number, baseRotation90: number) {
  return isSideways(baseRotation90) ? { w: sourceH, h: sourceW } : { w: sourceW, h: sourceH };
}

/** The turned and cropped picture, in source pixels. */
export function getBrushOverlayCanvasSize(
  sourceW: number,
  sourceH: number,
  baseRotation90: number,
  cropRect: Rectangle,
) {
  const { w, h } = getBrushDisplaySize(sourceW, sourceH, baseRotation90);
  return { w: Math.max(1, Math.round(w * cropRect.w)), h: Math.max(1, Math.round(h * cropRect.h)) };
}

/**
 * The matrix that takes a point (x, y), measured from the middle of the frame, to (a·x + b·y, c·x + d·y), measured from
 * the middle of the source.
 */
export function buildBrushSampleMatrix(
  options: Pick<
    BrushCoordinateOptions,
    'sourceW' | 'sourceH' | 'baseRotation90' | 'effectiveBaseRotation90' | 'rotationDeg' | 'autoCropEnabled'
  >,
) {
  const { sourceW, sourceH, rotationDeg } = options;
  const { w, h } = getBrushDisplaySize(sourceW, sourceH, options.baseRotation90);
  const radians =
    ((rotationDeg - 90 * normalizeQuarterTurns(options.effectiveBaseRotation90)) * Math.PI) / 180;
  const scale = inscribedScaleForRotation(rotationDeg, w, h, options.autoCropEnabled);
  const [cos, sin] = [Math.cos(radians) * scale, Math.sin(radians) * scale];
  return { a: (cos * w) / sourceW, b: (-sin * h) / sourceW, c: (sin * w) / sourceH, d: (cos * h) / sourceH };
}

const hasArea = ({ sourceW, sourceH, cropRect }: BrushCoordinateOptions) =>
  sourceW > 0 && sourceH > 0 && cropRect.w > 0 && cropRect.h > 0;

const perspectiveOf = ({ transformH, transformV, autoCropEnabled }: BrushCoordinateOptions) =>
  buildPerspectiveMatrix(transformH / 100, transformV / 100, autoCropEnabled);

function displayUvToBrushGeometryUv(u: number, v: number, options: BrushCoordinateOptions): Uv | null {
  const point = hasArea(options) && applyHomography(perspectiveOf(options), u - 0.5, v - 0.5);
  if (!point) return null;
  const { cropRect } = options;
  const x = cropRect.x + (point.x + 0.5) * cropRect.w - 0.5;
  const y = cropRect.y + (point.y + 0.5) * cropRect.h - 0.5;
  const { a, b, c, d } = buildBrushSampleMatrix(options);
  return { u: a * x + b * y + 0.5, v: c * x + d * y + 0.5 };
}

export function brushGeometryUvToDisplayUv(u: number, v: number, options: BrushCoordinateOptions): Uv | null {
  const { a, b, c, d } = buildBrushSampleMatrix(options);
  const inFrame = hasArea(options) && solve([a, b, c, d], u - 0.5, v - 0.5);
  if (!inFrame) return null;
  const { cropRect } = options;
  const x = (inFrame.x + 0.5 - cropRect.x) / cropRect.w - 0.5;
  const y = (inFrame.y + 0.5 - cropRect.y) / cropRect.h - 0.5;
  const point = undoHomography(perspectiveOf(options), x, y);
  return point && { u: point.x + 0.5, v: point.y + 0.5 };
}

/** The point that the matrix with the rows (a, b) and (c, d) takes to (x, y). */
function solve(matrix: [a: number, b: number, c: number, d: number], x: number, y: number): Point | null {
  const inverse = invertMat2(...matrix);
  return inverse && { x: inverse[0] * x + inverse[1] * y, y: inverse[2] * x + inverse[3] * y };
}

/** The point that the matrix takes to (x, y). Multiplied out by the divisor, the two equations are linear. */
function undoHomography(matrix: Matrix3, x: number, y: number): Point | null {
  const term = (row: number, target: number, column: number) =>
    (matrix[3 * column + row] ?? 0) - target * (matrix[3 * column + 2] ?? 0);
  return solve([term(0, x, 0), term(0, x, 1), term(1, y, 0), term(1, y, 1)], -term(0, x, 2), -term(1, y, 2));
}

/**
 * Where in the source a point of the shown picture comes from, going by its green channel. It may lie outside the
 * source.
 */
export function displayUvToBrushSourceUv(u: number, v: number, options: BrushCoordinateOptions): Uv | null {
  const geometry = displayUvToBrushGeometryUv(u, v, options);
  return geometry && sampleBrushLensfunGreenUv(options.lensfunProfile, geometry.u, geometry.v);
}

/** Where a point of the source is shown, which may be outside the frame. Null when the lens correction cuts it off. */
export function brushSourceUvToDisplayUv(u: number, v: number, options: BrushCoordinateOptions): Uv | null {
  const halfPixel = Math.max(1e-7, 0.5 / Math.max(options.sourceW, options.sourceH));
  const geometry = invertBrushLensfunGreenUv(options.lensfunProfile, u, v, halfPixel);
  return geometry && brushGeometryUvToDisplayUv(geometry.u, geometry.v, options);
}

/** The position whose green the lens map takes from the target, by Newton's method with limited steps. */
function invertBrushLensfunGreenUv(
  profile: LensCorrectionProfile | null,
  targetU: number,
  targetV: number,
  tolerance = 1e-6,
): Uv | null {
  if (!profile) return { u: targetU, v: targetV };
  let guess = { u: clampUnit(targetU), v: clampUnit(targetV) };
  for (let iteration = 0; iteration < NEWTON_ITERATIONS; iteration++) {
    const green = sampleBrushLensfunGreenUv(profile, guess.u, guess.v);
    const [errorU, errorV] = [green.u - targetU, green.v - targetV];
    if (Math.hypot(errorU, errorV) <= tolerance) return guess;

    const [alongU, alongV] = [slopeOf(profile, guess, 'u'), slopeOf(profile, guess, 'v')];
    const step = solve([alongU.u, alongV.u, alongU.v, alongV.v], errorU, errorV);
    if (!step) return null;
    const damping = Math.min(1, MAX_NEWTON_STEP / Math.hypot(step.x, step.y));
    guess = { u: clampUnit(guess.u - step.x * damping), v: clampUnit(guess.v - step.y * damping) };
  }
  return null;
}

/** The slope of the lens map along one axis, measured a quarter of a cell to either side. */
function slopeOf(profile: LensCorrectionProfile, at: Uv, axis: keyof Uv): Uv {
  const reach = Math.max(1e-5, 0.25 / Math.max(2, profile.gridSize - 1));
  const before = { ...at, [axis]: Math.max(0, at[axis] - reach) };
  const after = { ...at, [axis]: Math.min(1, at[axis] + reach) };
  const from = sampleBrushLensfunGreenUv(profile, before.u, before.v);
  const to = sampleBrushLensfunGreenUv(profile, after.u, after.v);
  const distance = after[axis] - before[axis];
  return { u: (to.u - from.u) / distance, v: (to.v - from.v) / distance };
}

/** Where a point of the source is shown. Both are in pixels. */
function displayPointOf(x: number, y: number, options: BrushCoordinateOptions): Point | null {
  const shown = brushSourceUvToDisplayUv(x / options.sourceW, y / options.sourceH, options);
  return shown && { x: shown.u * options.displayW, y: shown.v * options.displayH };
}

/** From source pixels to display pixels as a canvas transform, going by three corners: exact without keystone and lens. */
function buildBrushSourceToDisplayTransform(options: BrushCoordinateOptions) {
  const { sourceW, sourceH } = options;
  const origin = displayPointOf(0, 0, options);
  const right = displayPointOf(sourceW, 0, options);
  const bottom = displayPointOf(0, sourceH, options);
  if (!origin || !right || !bottom) return null;
  return {
    a: (right.x - origin.x) / sourceW,
    b: (right.y - origin.y) / sourceW,
    c: (bottom.x - origin.x) / sourceH,
    d: (bottom.y - origin.y) / sourceH,
    e: origin.x,
    f: origin.y,
  };
}

/** How large a radius in source pixels is shown around a point of the source. At least one display pixel. */
export function brushDisplayRadiusFromSourceRadius(
  radiusPx: number,
  options: BrushCoordinateOptions,
  sourceX = options.sourceW / 2,
  sourceY = options.sourceH / 2,
): number {
  const probeLength = Math.max(1, Math.min(Math.abs(radiusPx), MAX_PROBE_LENGTH));
  const local = localScales(sourceX, sourceY, probeLength, options);
  const scale = mean(local.length > 0 ? local : overallScales(options));
  return Math.max(1, radiusPx * (isPositiveNumber(scale) ? scale : 1));
}

function localScales(
  sourceX: number,
  sourceY: number,
  length: number,
  options: BrushCoordinateOptions,
): number[] {
  const { sourceW, sourceH } = options;
  const [x, y] = [clampUnit(sourceX / sourceW) * sourceW, clampUnit(sourceY / sourceH) * sourceH];
  const centre = displayPointOf(x, y, options);
  if (!centre) return [];
  const stepFrom = (place: number, extent: number) =>
    place + length <= extent ? length : -Math.min(length, place);
  const scaleAlong = (dx: number, dy: number) => {
    const probe = displayPointOf(x + dx, y + dy, options);
    return probe ? Math.hypot(probe.x - centre.x, probe.y - centre.y) / Math.hypot(dx, dy) : 0;
  };
  return [scaleAlong(stepFrom(x, sourceW), 0), scaleAlong(0, stepFrom(y, sourceH))].filter(isPositiveNumber);
}

function overallScales(options: BrushCoordinateOptions): number[] {
  const transform = buildBrushSourceToDisplayTransform({ ...options, lensfunProfile: null });
  return transform ? [Math.hypot(transform.a, transform.b), Math.hypot(transform.c, transform.d)] : [];
}
