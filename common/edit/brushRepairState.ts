/** The regions that the healing brush has painted on a still, live and as they are stored. */
import { clamp, isEqual, isPlainObject, mapValues } from 'es-toolkit';
import { asObject, type UnknownRecord } from '../base/json.ts';
import { looseNumber } from '../base/numbers.ts';
import type { Rectangle } from '../base/rectangle.ts';
import { fractionRectField } from './crop.ts';

export const DEFAULT_BRUSH_RADIUS_PX = 24;
export const MIN_BRUSH_RADIUS_PX = 2;
export const MAX_BRUSH_RADIUS_PX = 150;

export interface BrushRepairRegion {
  readonly id: string;
  /** Base64 of a PNG of the source's size and orientation, whose alpha is the coverage. Empty until first encoded. */
  readonly maskPng: string;
  /** What to clone from, in fractions of the source; null repairs from the surroundings. */
  readonly referenceRect: Readonly<Rectangle> | null;
  /** False while it is still being painted. */
  readonly committed: boolean;
}

export interface BrushRepairState {
  /** In the order in which they were made, and are repaired. */
  readonly regions: readonly BrushRepairRegion[];
  /** Never stored. */
  readonly activeRegionId: string | null;
  /** In source pixels. */
  readonly brushRadiusPx: number;
}

type PersistedBrushRepair = Partial<Pick<BrushRepairState, 'regions' | 'brushRadiusPx'>>;

export function createDefaultBrushRepairState(brushRadiusPx = DEFAULT_BRUSH_RADIUS_PX): BrushRepairState {
  return { regions: [], activeRegionId: null, brushRadiusPx };
}

export function clampBrushRadiusPx(value: unknown): number {
  const radius = looseNumber(value);
  if (!Number.isFinite(radius)) return DEFAULT_BRUSH_RADIUS_PX;
  return clamp(Math.round(radius), MIN_BRUSH_RADIUS_PX, MAX_BRUSH_RADIUS_PX);
}

const hasMask = ({ maskPng }: BrushRepairRegion) => maskPng !== '';

let regionCount = 0;

/** A page that is not served securely, as on a phone, has no `randomUUID`. */
export function generateBrushRepairRegionId(): string {
  return globalThis.crypto?.randomUUID?.() ?? `brush-${Date.now().toString(36)}-${++regionCount}`;
}

function parseReferenceRect(value: unknown): Readonly<Rectangle> | null {
  return fractionRectField.parse(mapValues(asObject(value) ?? {}, looseNumber)) ?? null;
}

const isText = (value: unknown): value is string => typeof value === 'string' && value !== '';

function storedRegions(brushRepair: unknown): UnknownRecord[] {
  const regions = asObject(brushRepair)?.regions;
  return Array.isArray(regions) ? regions.filter(isPlainObject) : [];
}

/** Whether a stored `brushRepair` value holds any painting, usable or not. */
export const brushRepairHasMask = (brushRepair: unknown) =>
  storedRegions(brushRepair).some(({ maskPng }) => isText(maskPng));

/** Never fails: regions that can't be used are left out. */
export function parsePersistedBrushRepairState(cropState: UnknownRecord | null): BrushRepairState {
  const regions: BrushRepairRegion[] = [];
  for (const { id, maskPng, referenceRect } of storedRegions(cropState?.brushRepair)) {
    if (!isText(id) || !isText(maskPng)) continue;
    // Two regions with one id would be chosen and deleted together.
    const ownId = regions.some((region) => region.id === id) ? `${id}-${regions.length}` : id;
    regions.push({ id: ownId, maskPng, referenceRect: parseReferenceRect(referenceRect), committed: true });
  }
  return {
    regions,
    activeRegionId: null,
    brushRadiusPx: clampBrushRadiusPx(asObject(cropState?.brushRepair)?.brushRadiusPx),
  };
}

/** Null when there is nothing to keep. A draft that has a mask is stored as committed. */
export function buildPersistedBrushRepairPayload(state: BrushRepairState): PersistedBrushRepair | null {
  const regions = state.regions
    .filter(hasMask)
    .map(({ id, maskPng, referenceRect }) => ({ id, maskPng, referenceRect, committed: true }));
  const payload = {
    ...(regions.length > 0 && { regions }),
    ...(state.brushRadiusPx !== DEFAULT_BRUSH_RADIUS_PX && { brushRadiusPx: state.brushRadiusPx }),
  };
  return Object.keys(payload).length > 0 ? payload : null;
}

/** Whether they are the same undo step; choosing another region is none. */
export function brushRepairStatesEqual(a: BrushRepairState, b: BrushRepairState): boolean {
  return a.brushRadiusPx === b.brushRadiusPx && isEqual(a.regions, b.regions);
}
