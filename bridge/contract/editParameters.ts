import type { EditParamsRow } from '../../common/edit/editParams.ts';
import { event, request } from './kinds.ts';

export interface EditParamsUpdate {
  filePath: string;
  deleted: boolean;
  /** As in `editParamsDelete`. */
  isReset?: boolean;
  /** The edit itself comes only from a phone; a missing crop is unchanged. */
  paramsJson?: string;
  cropJson?: string | null;
  source?: 'remote-web-live' | 'remote-web-commit';
}

/** Edits belong to display paths. */
export const editParameters = {
  editParamsGet: request<[filePath: string], EditParamsRow | null>('edit-params:get'),
  editParamsSet: request<[filePath: string, paramsJson: string, cropJson: string | null], void>(
    'edit-params:set',
  ),
  /**
   * `isReset`: the user discards the edit, with all that other editors have not saved of it yet. Those keep that when the
   * stored edit merely changes nothing any more.
   */
  editParamsDelete: request<[filePath: string, isReset?: boolean], void>('edit-params:delete'),
  editParamsListPaths: request<[], string[]>('edit-params:list-paths'),

  onEditParamsUpdated: event<EditParamsUpdate>('edit-params:updated'),
};
