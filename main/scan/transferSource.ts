import type { Stats } from 'node:fs';
import { stat } from 'node:fs/promises';
import { hasCompleteNikonRawData } from '../containers/index.ts';
import { isPlaceholder, isTransferSourceMaterialized } from './materialization.ts';

/** Whether a file can be copied whole now and, if not, the first reason that applies. */
export interface TransferSourceInspection {
  ready: boolean;
  /** Null when the file can't be reached. */
  stats: Stats | null;
  reason: 'ready' | 'missing' | 'not-file' | 'empty' | 'dataless' | 'unverified' | 'incomplete-raw';
}

export async function inspectTransferSource(filePath: string): Promise<TransferSourceInspection> {
  const stats = await stat(filePath).catch(() => null);
  const reason = await reasonOf(filePath, stats);
  return { ready: reason === 'ready', stats, reason };
}

async function reasonOf(filePath: string, stats: Stats | null): Promise<TransferSourceInspection['reason']> {
  if (!stats) return 'missing';
  if (!stats.isFile()) return 'not-file';
  if (stats.size === 0) return 'empty';
  if (isPlaceholder(stats)) return 'dataless';
  if (!isTransferSourceMaterialized(filePath, stats)) return 'unverified';
  return (await hasCompleteNikonRawData(filePath)) ? 'ready' : 'incomplete-raw';
}
