// What each window has asked to have decoded. A newer request replaces the older one of the same window and purpose.
import { setTimeout as delay } from 'node:timers/promises';
import type { Page } from '../../bridge/main/index.ts';
import type { Outcome } from '../../common/base/outcome.ts';
import type { Ticketed } from '../../common/decoding/pixelTicket.ts';
import type { DecodeOrder, Raw16Decode } from '../../common/decoding/rawDecoding.ts';
import { ticketed } from '../pixels/index.ts';
import { raw16SessionCache } from '../store/index.ts';
import { planAppleRawDecode } from './apple/appleRaw.ts';
import { decode, type PlannedDecode } from './decode.ts';
import type { DecodePriority } from './decodeQueue.ts';
import { planHeifDecode } from './heif/planHeifDecode.ts';
import { planNikonDecode } from './nikon/raw16.ts';
import { planDevelopment } from './rawDeveloper/planDevelopment.ts';

const SHOWN = 'shown picture';
/**
 * A window that moves on to the prefetched picture asks for that, and orders the next prefetch. The delay lets its
 * request join the running prefetch before the new order ends it.
 */
const PREFETCH_DELAY_MS = 250;

const latest = new WeakMap<Page, Map<string, AbortController>>();

export async function decodeForWindow<Details>(
  page: Page,
  planned: PlannedDecode<Details>,
  isCancellable: boolean,
): Promise<Outcome<Ticketed<Raw16Decode & Details> & { ok: true }>> {
  const decoded = await (isCancellable
    ? decodeInPlaceOfLast(page, SHOWN, planned, 'editor')
    : decode(await planned, 'waited-for'));
  return decoded.ok ? { ...ticketed(page, decoded), ok: true } : decoded;
}

export const cancelDecode = (page: Page): void => withdraw(page, SHOWN);

export async function prefetchDecode(page: Page, purpose: string, order: DecodeOrder | null): Promise<void> {
  // In a cache of one picture, the next would push out the one in use.
  if (!order || raw16SessionCache.getStats().capacity < 2) return withdraw(page, purpose);
  const planned = delay(PREFETCH_DELAY_MS).then(() => planOf(order));
  await decodeInPlaceOfLast(page, purpose, planned, 'prefetch');
}

function planOf(order: DecodeOrder): PlannedDecode<object> {
  switch (order.engine) {
    case 'nikon-sdk':
      return planNikonDecode(order.filePath, order.options);
    case 'libraw':
      return planDevelopment(order.filePath, order.options);
    case 'apple-raw':
      return planAppleRawDecode(order.filePath, order.options);
    case 'heif-native':
      return planHeifDecode(order.filePath);
  }
}

async function decodeInPlaceOfLast<Details>(
  page: Page,
  purpose: string,
  planned: PlannedDecode<Details>,
  priority: DecodePriority,
): Promise<Outcome<Raw16Decode & Details>> {
  const requests = latest.get(page) ?? new Map<string, AbortController>();
  const last = requests.get(purpose);
  const own = new AbortController();
  latest.set(page, requests.set(purpose, own));
  try {
    return decode(await planned, priority, own.signal);
  } finally {
    // The last request ends only after this one has joined the queue. Where both are for the same picture, its run goes
    // on.
    last?.abort();
  }
}

function withdraw(page: Page, purpose: string): void {
  latest.get(page)?.get(purpose)?.abort();
}
