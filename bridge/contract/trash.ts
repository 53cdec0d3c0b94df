import type { TrashEntry, TrashInfo, TrashOverflowCheck, TrashUnit } from '../../common/library/trash.ts';
import { event, request } from './kinds.ts';

interface MoveResult {
  success: boolean;
  movedCount: number;
  failedPaths: string[];
  autoPurgedCount: number;
  /** What the system has said of those that failed. */
  causes?: string[];
}

interface RestoreResult {
  success: boolean;
  restoredCount: number;
  failedEntries: number[];
  /**
   * By entry, as far as they are known: the disk is away, another one is in its place, or another file now has the
   * original path.
   */
  reasons?: Record<number, 'offline' | 'otherDisk' | 'taken'>;
  /** What the system has said of the others. */
  causes?: string[];
}

interface DeleteResult {
  deletedCount: number;
  failedPaths: string[];
}

/** Everything, one unit, or the entries on show. */
type DeletionScope =
  [scope: 'all'] | [scope: 'unit', unitId: string] | [scope: 'displayed', entryIds: number[]];

export const trash = {
  trashMoveToTrash: request<[filePaths: string[]], MoveResult>('trash-move-to-trash'),
  trashRestore: request<[entryIds: number[]], RestoreResult>('trash-restore'),
  trashPermanentDelete: request<DeletionScope, void>('trash-permanent-delete'),
  /** Deletes library files without a stay in the trash. */
  trashDirectDelete: request<[filePaths: string[]], DeleteResult>('trash-direct-delete'),

  trashGetEntries: request<[], TrashEntry[]>('trash-get-entries'),
  trashGetUnits: request<[], TrashUnit[]>('trash-get-units'),
  trashGetSize: request<[], number>('trash-get-size'),
  trashGetInfo: request<[], TrashInfo>('trash-get-info'),

  trashGetEnabled: request<[], boolean>('trash-get-enabled'),
  trashSetEnabled: request<[enabled: boolean], void>('trash-set-enabled'),
  trashGetSizeLimit: request<[], number>('trash-get-size-limit'),
  trashSetSizeLimit: request<[limitGB: number], void>('trash-set-size-limit'),
  trashCheckOverflow: request<[newBytes: number], TrashOverflowCheck>('trash-check-overflow'),
  trashPurgeUnits: request<[unitIds: string[]], void>('trash-purge-units'),

  /** Before each file; `current` counts from 1. */
  onTrashMoveProgress: event<{ current: number; total: number; fileName: string }>('trash-move-progress'),
};
