import type { Outcome } from '../../common/base/outcome.ts';
import type { OrganizeOptions, OrganizeSettings } from '../../common/organize/organizeSettings.ts';
import type { TransferItem, TransferPreview, TransferResult } from '../../common/organize/transfer.ts';
import { event, notice, request } from './kinds.ts';

export const organize = {
  organizeGetSettings: request<[], OrganizeSettings>('organize:get-settings'),
  organizeSaveSettings: request<[settings: OrganizeSettings], Outcome>('organize:save-settings'),
  organizeSelectFolder: request<[title?: string], string | null>('organize:select-folder'),
  organizePreview: request<[options: OrganizeOptions], TransferPreview>('organize:preview'),
  organizeApply: request<[items: TransferItem[]], TransferResult>('organize:apply'),

  /** Stops the preview of an import or organize run that the window has asked for. */
  transferCancelPreview: notice<[]>('transfer:cancel-preview'),
  /** The finished share, from 0 to 1, of the import or organize run that the window has started. */
  onTransferProgress: event<number>('transfer:progress'),
};
