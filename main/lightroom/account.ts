import { formatBytes } from '../../common/base/formatBytes.ts';
import { asObject } from '../../common/base/json.ts';
import { lrFetch } from './api.ts';
import type { LightroomHost } from './host.ts';

/** Where the files of an upload go. */
export interface Destination {
  readonly accountId: string;
  /** The service may replace the catalog during an upload. */
  catalogId: string;
}

/** Fails where the account can't take so many bytes. */
export async function findDestination(host: LightroomHost, totalBytes: number): Promise<Destination> {
  const account = await lrFetch(host, '/v2/account');
  validateAccountForUpload(account, totalBytes);
  return { accountId: idOf(account, 'account'), catalogId: await getCatalogId(host) };
}

export const getCatalogId = async (host: LightroomHost) =>
  idOf(await lrFetch(host, '/v2/catalog'), 'catalog');

function idOf(reply: unknown, what: string): string {
  const id = asObject(reply)?.id;
  if (typeof id !== 'string' || !id) throw new Error(`Lightroom named no ${what}`);
  return id;
}

function validateAccountForUpload(account: unknown, totalBytes: number): void {
  const { status, storage } = asObject(asObject(account)?.entitlement) ?? {};
  if (status !== 'subscriber' && status !== 'trial')
    throw new Error(`Lightroom entitlement is not active: ${status || 'unknown'}`);

  const { used, limit } = asObject(storage) ?? {};
  if (typeof used !== 'number' || typeof limit !== 'number' || limit <= 0) return;
  if (used >= limit) throw new Error('Lightroom storage is full');
  if (totalBytes > limit - used)
    throw new Error(
      `Insufficient Lightroom storage: need ${formatBytes(totalBytes)}, available ${formatBytes(limit - used)}`,
    );
}
