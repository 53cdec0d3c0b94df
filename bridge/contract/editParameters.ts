import type { EditParamsRow } from '../../common/edit/editParams.ts';
import { event, request } from './kinds.ts';

export interface EditParamsUpdate {
  filePath: string;
  deleted: boolean;
  /** Whether the user has removed the edit. It may also be missing because changes have come back to nothing. */
  isRemoval?: boolean;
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
  /** `isSave`: an editor's changes have come back to nothing. Only then does what others have not saved yet stay. */
  editParamsDelete: request<[filePath: string, isSave?: boolean], void>('edit-params:delete'),
  editParamsListPaths: request<[], string[]>('edit-params:list-paths'),

  onEditParamsUpdated: event<EditParamsUpdate>('edit-params:updated'),
};
