/**
 * Quarter turns, straightening and keystone, as every drawing of an edit applies them. Quarter turns count clockwise;
 * matrices act on points measured from the middle of the frame, which spans -0.5 to 0.5 with y growing downwards.
 */
import { applyHomography, mat3Multiply } from './matrix.ts';

/** 0 to 3. */
export const normalizeQuarterTurns = (turns: number) => ((Math.round(turns) % 4) + 4) % 4;

/** Whether the turns exchange width and height. */
export const isSideways = (turns: number) => normalizeQuarterTurns(turns) % 2 === 1;

/** 0, 90, 180 or -90. */
export function quarterTurnsDeltaToDegrees(turns: number): number {
  const reduced = normalizeQuarterTurns(turns);
  return reduced === 3 ? -90 : reduced * 90;
}

/** The camera's turns, guessed from a file's metadata: a portrait size counts as turned already. Not for pixels that are drawn. */
export function getSourceOrientationRotation90(
  orientation: number | null | undefined,
  width: number,
  height: number,
): number {
  if (orientation === 3) return 2;
  if (width < height) return 0;
  if (orientation === 6) return 1;
  return orientation === 8 ? 3 : 0;
}

/** How much of the frame is left when straightening may show no empty corner. The size is that after the quarter turns. */
export function inscribedScaleForRotation(
  degrees: number,
  width: number,
  height: number,
  autoCrop = true,
): number {
  if (!autoCrop || width === 0 || height === 0) return 1;
  const radians = (Math.abs(degrees) * Math.PI) / 180;
  const cos = Math.abs(Math.cos(radians));
  const sin = Math.abs(Math.sin(radians));
  return Math.min(width / (width * cos + height * sin), height / (width * sin + height * cos));
}

const KEYSTONE_STRENGTH = 0.2;

/** `horizontal` and `vertical` run from -1 to 1. With auto crop, a point is first scaled so that no corner leaves the frame. */
export function buildPerspectiveMatrix(
  horizontal: number,
  vertical: number,
  autoCrop = true,
): Float32Array<ArrayBuffer> {
  const keystone = [1, 0, KEYSTONE_STRENGTH * horizontal, 0, 1, KEYSTONE_STRENGTH * vertical, 0, 0, 1];
  const scale = autoCrop ? 0.5 / Math.max(0.5, farthestCorner(keystone)) : 1;
  return mat3Multiply(keystone, [scale, 0, 0, 0, scale, 0, 0, 0, 1]);
}

function farthestCorner(keystone: number[]): number {
  const corners = [-0.5, 0.5].flatMap((x) =>
    [-0.5, 0.5].flatMap((y) => applyHomography(keystone, x, y) ?? []),
  );
  return Math.max(...corners.flatMap(({ x, y }) => [Math.abs(x), Math.abs(y)]));
}

/** The modes of automatic geometry, with the sliders that each sets. */
export const GEOMETRY_AUTO_OPTIONS = [
  { key: 'off', label: 'edit.geometry.off', title: 'edit.geometry.offTitle', sliders: [] },
  { key: 'tilt', label: 'edit.geometry.level', title: 'edit.geometry.levelTitle', sliders: ['rotation'] },
  {
    key: 'all',
    label: 'edit.geometry.upright',
    title: 'edit.geometry.uprightTitle',
    sliders: ['rotation', 'transformH', 'transformV'],
  },
] as const;
export type GeometryAutoMode = (typeof GEOMETRY_AUTO_OPTIONS)[number]['key'];

export type GeometryAutoValues = Readonly<Record<'rotation' | 'transformH' | 'transformV', number>>;
export const ZERO_GEOMETRY_AUTO_VALUES: GeometryAutoValues = { rotation: 0, transformH: 0, transformV: 0 };

/** The keystone of a picture that is turned: the two sliders work along the axes of the screen. */
export function rotateKeystoneForQuarterTurn<Values extends Omit<GeometryAutoValues, 'rotation'>>(
  values: Values,
  turns: number,
): Values {
  let { transformH, transformV } = values;
  for (let turn = normalizeQuarterTurns(turns); turn > 0; turn--)
    [transformH, transformV] = [0 - transformV, transformH];
  return { ...values, transformH, transformV };
}

export function getGeometryAutoKeys(mode: GeometryAutoMode): readonly (keyof GeometryAutoValues)[] {
  return GEOMETRY_AUTO_OPTIONS.find(({ key }) => key === mode)?.sliders ?? [];
}
