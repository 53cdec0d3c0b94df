/*
 * Declares the requests of a card import: its settings, the choice of a source folder, the preview
 * and the import itself. `importPreview` takes options but `importApply` only items, so whatever
 * the options decide must already be in those items.
 */
import type { Outcome } from '../../common/base/outcome.ts';
import type {
  ImportSettings,
  TransferItem,
  TransferPreview,
  TransferResult,
} from '../../common/organize/transfer.ts';
import { request } from './kinds.ts';

export interface ImportOptions {
  sourceFolder?: string;
  extensions?: readonly string[];
  destFolder?: string;
}

export const cardImport = {
  importGetSettings: request<[], ImportSettings>('import:get-settings'),
  importSaveSettings: request<[settings: ImportSettings], Outcome>('import:save-settings'),
  importSelectSourceFolder: request<[title?: string], string | null>('import:select-source-folder'),
  importPreview: request<[options: ImportOptions], TransferPreview>('import:preview'),
  importApply: request<[items: TransferItem[]], TransferResult>('import:apply'),
};
