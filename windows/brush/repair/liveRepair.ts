import { isEqual } from 'es-toolkit';
import { areSameBytes } from '../../../common/base/bytes.ts';
import { haveSameItems } from '../../../common/base/memoize.ts';
import type { BrushRepairInpaintRequest } from '../../../common/edit/brushRepair.ts';
import type { PixelRect, RepairPatch } from '../../../common/edit/pixelRect.ts';
import type { BasePixels } from './basePixels.ts';
import { type MaskedRegion, type RepairOptions, repairRegions } from './repairRegions.ts';

interface LiveRepairOptions extends Pick<RepairOptions, 'inpaint'> {
  /** Called when a patch has changed. The others are the same objects as before. */
  onRepaired(patches: readonly RepairPatch[]): void;
  /** What was repaired before stays, and the next change tries again. */
  onFailed(error: unknown): void;
}

interface LiveRepair {
  /** Changes that come while a run is under way make one more run, with the newest of them. */
  setRegions(regions: readonly MaskedRegion[]): void;
  /** Nothing is requested or reported after this. */
  abandon(): void;
}

/** Keeps one picture repaired while it is painted on. A spot that has not changed costs no request. */
export function startLiveRepair(base: BasePixels, options: LiveRepairOptions): LiveRepair {
  const crops = lastRunMemory<PixelRect, Uint8Array>(isEqual);
  const replies = lastRunMemory<BrushRepairInpaintRequest, { rgba: Uint8Array }>(areSameRequests);
  const patches = lastRunMemory<RepairPatch, RepairPatch>(areSamePatches);
  let shown: readonly RepairPatch[] = [];
  let waiting: readonly MaskedRegion[] | null = null;
  let running: AbortController | null = null;

  const read = (rect: PixelRect) => (crops.recall(rect) ?? crops.keep(rect, base.read(rect))).slice();

  async function inpaint(request: BrushRepairInpaintRequest) {
    const known = replies.recall(request);
    if (known) return known;
    const reply = await options.inpaint(request);
    if (reply.rgba.length !== request.rgba.length) return reply;
    // Keeps a copy, since the repair pastes the reply into the bytes that it has sent.
    return replies.keep({ ...request, rgba: request.rgba.slice() }, reply);
  }

  function show(repaired: readonly RepairPatch[]) {
    const kept = repaired.map((patch) => patches.recall(patch) ?? patches.keep(patch, patch));
    for (const memory of [crops, replies, patches]) memory.forgetUnused();
    if (haveSameItems(kept, shown)) return;
    shown = kept;
    options.onRepaired(kept);
  }

  async function run(regions: readonly MaskedRegion[]) {
    running = new AbortController();
    const { signal } = running;
    try {
      const repaired = await repairRegions({ ...base, read }, regions, { inpaint, onSkipped: fail, signal });
      if (!signal.aborted) show(repaired);
    } catch (error) {
      if (!signal.aborted) options.onFailed(error);
    }
    if (signal.aborted) return;
    const next = waiting;
    [running, waiting] = [null, null];
    if (next) void run(next);
  }

  function abandon() {
    running?.abort();
    [running, waiting] = [null, null];
  }

  function setRegions(regions: readonly MaskedRegion[]) {
    if (regions.length === 0) {
      abandon();
      show([]);
    } else if (running) waiting = regions;
    else void run(regions);
  }

  return { setRegions, abandon };
}

function fail(problem: string): never {
  throw new Error(problem);
}

/** A cache that holds only what the last run has used. */
function lastRunMemory<Key, Value>(areSame: (some: Key, other: Key) => boolean) {
  let entries: { key: Key; value: Value; isUsed: boolean }[] = [];
  return {
    recall(key: Key): Value | undefined {
      const entry = entries.find((each) => areSame(each.key, key));
      if (entry) entry.isUsed = true;
      return entry?.value;
    },
    keep(key: Key, value: Value): Value {
      entries.push({ key, value, isUsed: true });
      return value;
    },
    forgetUnused() {
      entries = entries.filter(({ isUsed }) => isUsed).map((entry) => ({ ...entry, isUsed: false }));
    },
  };
}

const areSameRequests = (some: BrushRepairInpaintRequest, other: BrushRepairInpaintRequest) =>
  some.width === other.width &&
  areSameBytes(some.rgba, other.rgba) &&
  areSameBytes(some.maskRgba, other.maskRgba) &&
  areSameBytes(some.cloneSourceRgba, other.cloneSourceRgba) &&
  isEqual(some.cloneSourceValidRect, other.cloneSourceValidRect);

const areSamePatches = (some: RepairPatch, other: RepairPatch) =>
  isEqual(some.rect, other.rect) && areSameBytes(some.rgba, other.rgba);
