import type { LabelKey } from '../i18n/index.ts';
import { isAppleDesktop } from '../platform/index.ts';

/** Names the system's own program that shows where a file lies. */
export const showInFolderLabel: LabelKey = navigator.platform.startsWith('Win')
  ? 'file.openExplorer'
  : isAppleDesktop()
    ? 'file.openFinder'
    : 'file.openFileManager';
