import type { Outcome } from '../../common/base/outcome.ts';
import { notice, request } from './kinds.ts';

export const dragAndClipboard = {
  /** `dragImage` is a PNG as a data URL. */
  startDrag: notice<[filePaths: string[], dragImage?: string]>('start-drag'),
  copyFilesToClipboard: request<[filePaths: string[]], Outcome<{ ok: true; count: number }>>(
    'copy-files-to-clipboard',
  ),
};
