import { existsSync } from 'node:fs';
import { ClipboardItem, clipboard } from 'electron';
import { failureOf, type Outcome } from '../../../common/base/outcome.ts';
import { isDiskSlow } from '../../volumes/index.ts';
import { fileNameList } from './fileNameList.ts';
import { setWindowsFileDropList } from './windowsClipboard.ts';

/** Puts those of the files that exist on the clipboard, to be pasted as files. */
export async function copyFiles(
  platform: NodeJS.Platform,
  filePaths: readonly string[],
): Promise<Outcome<{ ok: true; count: number }>> {
  const files = filePaths.filter((filePath) => !isDiskSlow(filePath) && existsSync(filePath));
  if (files.length === 0) return { ok: false, error: 'no accessible files' };
  try {
    if (platform === 'darwin') await setMacFileNames(files);
    else if (platform === 'win32') {
      // Windows takes the files a moment later. Who pastes too early must not get what was copied before.
      clipboard.clear();
      await setWindowsFileDropList(files);
    } else return { ok: false, error: 'unsupported platform' };
    return { ok: true, count: files.length };
  } catch (error) {
    return failureOf(error);
  }
}

function setMacFileNames(filePaths: readonly string[]): Promise<void> {
  const format = 'electron application/osclipboard;format="NSFilenamesPboardType"';
  return clipboard.write([new ClipboardItem({ [format]: new Blob([fileNameList(filePaths)]) })]);
}
