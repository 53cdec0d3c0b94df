import type { EditParamsRow } from '../../common/edit/editParams.ts';
import { event, request } from './kinds.ts';

export interface EditParamsUpdate {
  filePath: string;
  deleted: boolean;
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
  editParamsDelete: request<[filePath: string], void>('edit-params:delete'),
  editParamsListPaths: request<[], string[]>('edit-params:list-paths'),

  onEditParamsUpdated: event<EditParamsUpdate>('edit-params:updated'),
};
