import type { Outcome } from '../../common/base/outcome.ts';
import type {
  OrganizeOptions,
  OrganizeSettings,
  TransferItem,
  TransferPreview,
  TransferResult,
} from '../../common/organize/transfer.ts';
import { request } from './kinds.ts';

export const organize = {
  organizeGetSettings: request<[], OrganizeSettings>('organize:get-settings'),
  organizeSaveSettings: request<[settings: OrganizeSettings, registeredRoots?: string[]], Outcome>(
    'organize:save-settings',
  ),
  organizeSelectFolder: request<[title?: string], string | null>('organize:select-folder'),
  organizePreview: request<[options: OrganizeOptions], TransferPreview>('organize:preview'),
  organizeApply: request<[items: TransferItem[]], TransferResult>('organize:apply'),
};
