import type { TrashEntry, TrashInfo, TrashRoom, TrashUnit } from '../../common/library/trash.ts';
import { event, request } from './kinds.ts';

interface MoveResult {
  success: boolean;
  movedCount: number;
  failedPaths: string[];
  autoPurgedCount: number;
  /** The system's error messages for the files that could not be moved. */
  causes?: string[];
}

interface RestoreResult {
  success: boolean;
  restoredCount: number;
  failedEntries: number[];
  /**
   * Why entries could not return, by their ids, where that is known: the disk is away, another disk is in its place, or
   * another file now has the original path.
   */
  reasons?: Record<number, 'offline' | 'otherDisk' | 'taken'>;
  /** The system's error messages for the other entries that could not return. */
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
  trashCheckOverflow: request<[filePaths: string[]], TrashRoom>('trash-check-overflow'),
  trashPurgeUnits: request<[unitIds: string[]], void>('trash-purge-units'),

  /** Before each file; `current` counts from 1. */
  onTrashMoveProgress: event<{ current: number; total: number; fileName: string }>('trash-move-progress'),
};
