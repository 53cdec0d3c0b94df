import type { RawSettings } from '../../common/decoding/rawSettings.ts';
import type { EditParamsRow, EditPayload } from '../../common/edit/editParams.ts';
import { event, request, signal } from './kinds.ts';

export interface EditParamsUpdate {
  filePath: string;
  deleted: boolean;
  /** As in the operations. */
  isReset?: boolean;
  /** The edit itself comes only from a phone; a missing crop is unchanged. */
  paramsJson?: string;
  cropJson?: string | null;
  source?: 'remote-web-live' | 'remote-web-commit';
}

/**
 * Edits belong to display paths. An edit is stored whole, and another window may have stored its own a moment before. So
 * whoever stores or deletes one says in `replaces` what it has built on; where that is no longer stored, nothing happens,
 * and the answer is false. Sliders that a phone has moved after `changedAt` keep the phone's values, of which the sender
 * is told as of another window's edit.
 *
 * `isReset`: the user discards the stored edit, and other editors drop what they have not saved of it yet. Without it,
 * they keep their unsaved changes.
 */
export const editParameters = {
  editParamsGet: request<[filePath: string], EditParamsRow | null>('edit-params:get'),
  editParamsSet: request<
    [
      filePath: string,
      paramsJson: string,
      cropJson: string | null,
      replaces?: EditPayload | null,
      changedAt?: number,
      isReset?: boolean,
    ],
    boolean
  >('edit-params:set'),
  editParamsDelete: request<
    [filePath: string, isReset?: boolean, replaces?: EditPayload | null, changedAt?: number],
    boolean
  >('edit-params:delete'),
  editParamsListPaths: request<[], string[]>('edit-params:list-paths'),
  /** The stored edits that change nothing, see `isLegacyDefaultLikeEditRow`. */
  editParamsListEmpty: request<[rawSettings: RawSettings], EditParamsRow[]>('edit-params:list-empty'),

  /** The computer goes to sleep, and may lose its power before it wakes. */
  onSaveEdits: signal('edit-params:save'),
  onEditParamsUpdated: event<EditParamsUpdate>('edit-params:updated'),
};
