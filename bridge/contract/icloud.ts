/*
 * Declares the requests and events for syncing through iCloud. The general sync and the scrub sync
 * have separate switches, and setting either one answers a state of the same form as reading it.
 */
import { event, request, signal } from './kinds.ts';

export interface ICloudSyncState {
  enabled: boolean;
  available: boolean;
}

/**
 * The counts are required even when `ok` is false, so a failed deletion reports numbers too.
 */
export interface ICloudDeleteSummary {
  ok: boolean;
  deletedFileInfoCount: number;
  deletedRatingCount: number;
  scrubEntriesDeleted: number;
  lutEntriesDeleted: number;
  error?: string;
}

/**
 * The two signals for ratings and LUTs carry no data: a window that shows these must ask again,
 * for instance with `getAllRatings`.
 */
export const icloud = {
  getICloudSync: request<[], ICloudSyncState>('get-icloud-sync'),
  setICloudSync: request<[enabled: boolean], ICloudSyncState>('set-icloud-sync'),
  getICloudScrubSync: request<[], ICloudSyncState>('get-icloud-scrub-sync'),
  setICloudScrubSync: request<[enabled: boolean], ICloudSyncState>('set-icloud-scrub-sync'),
  /** Both answer false when there is no connection. */
  triggerICloudSync: request<[], boolean>('trigger-icloud-sync'),
  purgeICloudData: request<[], boolean>('purge-icloud-data'),
  deleteICloudData: request<[], ICloudDeleteSummary>('delete-icloud-data'),

  /** A text to show, null when the work has ended. */
  onICloudSyncProgress: event<string | null>('icloud-sync-progress'),
  onICloudSyncCompleted: event<number>('icloud-sync-completed'),
  onRatingsSyncedFromCloud: signal('ratings-synced-from-cloud'),
  onFileLutsSyncedFromCloud: signal('file-luts-synced-from-cloud'),
};
