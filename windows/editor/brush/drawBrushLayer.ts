/** The marks of the brush: a stroke while it lasts, the outline of what is cloned, and the ring. */
import { range } from 'es-toolkit';
import type { Rectangle } from '../../../common/base/rectangle.ts';
import {
  type BrushCoordinateOptions,
  brushDisplayRadiusFromSourceRadius,
  brushSourceUvToDisplayUv,
} from '../../../common/edit/brushGeometry.ts';
import type { Point } from '../../../common/edit/matrix.ts';
import type { BrushSegment } from '../../brush/index.ts';

const PAINT = 'rgba(255, 0, 0, 1)';
const OUTLINE = 'rgba(120, 200, 255, 1)';
const DARK = { strokeStyle: 'rgba(0, 0, 0, 0.9)', lineWidth: 4 };
const LIGHT = { strokeStyle: 'rgba(255, 255, 255, 1)', lineWidth: 2 };
const CROSS_ARM = 12;
/** Into how many pieces each side of an outline is cut, so that it can follow the bend of a lens correction. */
const PIECES_PER_SIDE = 20;

type Context = CanvasRenderingContext2D;

export interface BrushMarks {
  segments: readonly BrushSegment[];
  /** In fractions of the source. */
  references: readonly Rectangle[];
  radius: number;
  hover: Point | null;
  isSizeFlashing: boolean;
}

/** Draws in the display pixels of `options`. A ring without a pointer stands at `middle`. */
export function drawBrushMarks(
  context: Context,
  { segments, references, radius, hover, isSizeFlashing }: BrushMarks,
  options: BrushCoordinateOptions,
  middle: Point,
): void {
  for (const segment of segments) drawSegment(context, segment, options);
  for (const reference of references) drawOutline(context, sourceRectToBrushDisplayPath(reference, options));

  const pointer = hover && displayPointOf(hover, options);
  const isInFrame = ({ x, y }: Point) => x >= 0 && y >= 0 && x <= options.displayW && y <= options.displayH;
  const centre = pointer && isInFrame(pointer) ? pointer : isSizeFlashing && middle;
  if (centre)
    drawRing(context, centre, brushDisplayRadiusFromSourceRadius(radius, options, hover?.x, hover?.y));
}

function displayPointOf({ x, y }: Point, options: BrushCoordinateOptions): Point | null {
  const shown = brushSourceUvToDisplayUv(x / options.sourceW, y / options.sourceH, options);
  return shown && { x: shown.u * options.displayW, y: shown.v * options.displayH };
}

/** Clockwise from the top left, without the points that the lens correction cuts off. */
function sourceRectToBrushDisplayPath({ x, y, w, h }: Rectangle, options: BrushCoordinateOptions): Point[] {
  const steps = range(PIECES_PER_SIDE).map((piece) => piece / PIECES_PER_SIDE);
  const side = (u: number, v: number, across: number, down: number) =>
    steps.map((step) => ({
      x: (u + across * step) * options.sourceW,
      y: (v + down * step) * options.sourceH,
    }));
  return [side(x, y, w, 0), side(x + w, y, 0, h), side(x + w, y + h, -w, 0), side(x, y + h, 0, -h)]
    .flat()
    .flatMap((point) => displayPointOf(point, options) ?? []);
}

function pathThrough(points: readonly Point[]): Path2D {
  const path = new Path2D();
  for (const { x, y } of points) path.lineTo(x, y);
  return path;
}

function stroke(context: Context, path: Path2D, style: Partial<Context>, dashes: number[] = []): void {
  context.save();
  Object.assign(context, style);
  context.setLineDash(dashes);
  context.stroke(path);
  context.restore();
}

/** Mapping a point through the lens is slow, and a stroke is drawn again for each frame. */
const shapes = new WeakMap<
  BrushSegment,
  { options: BrushCoordinateOptions; path: Path2D; lineWidth: number }
>();

function drawSegment(context: Context, segment: BrushSegment, options: BrushCoordinateOptions): void {
  let shape = shapes.get(segment);
  if (shape?.options !== options) {
    const { from, to, radius } = segment;
    // A line of no length is not drawn, not even its round ends.
    const ends = [from, { x: to.x + 0.01, y: to.y }].flatMap((end) => displayPointOf(end, options) ?? []);
    const lineWidth = 2 * brushDisplayRadiusFromSourceRadius(radius, options, to.x, to.y);
    shape = { options, path: pathThrough(ends), lineWidth };
    shapes.set(segment, shape);
  }
  stroke(context, shape.path, {
    strokeStyle: PAINT,
    lineWidth: shape.lineWidth,
    lineCap: 'round',
    globalCompositeOperation: segment.isErasing ? 'destination-out' : 'source-over',
  });
}

function drawOutline(context: Context, points: readonly Point[]): void {
  const path = pathThrough(points);
  path.closePath();
  stroke(context, path, { strokeStyle: OUTLINE, lineWidth: 2 }, [8, 8]);
}

/** The ring reads light and the cross dark, so that one of them shows on any ground. */
function drawRing(context: Context, { x, y }: Point, radius: number): void {
  const ring = new Path2D();
  ring.arc(x, y, radius, 0, 2 * Math.PI);
  const cross = new Path2D(
    `M ${x - CROSS_ARM} ${y} h ${2 * CROSS_ARM} M ${x} ${y - CROSS_ARM} v ${2 * CROSS_ARM}`,
  );
  for (const style of [DARK, LIGHT]) stroke(context, ring, style);
  for (const style of [LIGHT, DARK]) stroke(context, cross, style);
}
