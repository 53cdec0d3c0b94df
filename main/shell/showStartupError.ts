import { statSync } from 'node:fs';
import path from 'node:path';
import { dialog } from 'electron';
import { messageOf } from '../../common/base/errors.ts';
import { getCurrentTroubleMessages } from '../i18n/index.ts';
import {
  asLibraryUnavailable,
  getRecordsCopyPath,
  giveWayToCopy,
  updateRecordsCopy,
} from '../store/index.ts';

/** Shows at which step the start ended and why; for the library also where it is. */
export function showStartupError(step: string, error: unknown): void {
  const [title, ...paragraphs] = explanation(step, error);
  dialog.showErrorBox(title, paragraphs.join('\n\n'));
}

function explanation(step: string, error: unknown): [title: string, ...paragraphs: string[]] {
  const text = getCurrentTroubleMessages();
  const stopped = text.startFailedMessage({ step, reason: messageOf(error) });
  const trouble = asLibraryUnavailable(error);
  if (!trouble) return [text.startFailedTitle, stopped];

  const reason = messageOf(trouble.cause ?? trouble);
  switch (trouble.reason) {
    case 'damaged':
      return [text.libraryDamagedTitle, text.libraryDamagedMessage({ reason }), adviceOnDamage(trouble.path)];
    case 'not-writable':
    case 'disk-full':
      return [
        text.folderNotWritableTitle,
        text.folderNotWritableMessage({ reason }),
        text.folderNotWritableDetail({ folderPath: path.dirname(trouble.path) }),
      ];
    case 'in-use':
      return [
        text.libraryInUseTitle,
        text.libraryInUseMessage,
        text.libraryInUseDetail({ databasePath: trouble.path }),
      ];
    default:
      return [text.startFailedTitle, stopped, trouble.path];
  }
}

function adviceOnDamage(databasePath: string): string {
  const text = getCurrentTroubleMessages();
  const isUpToDate = updateRecordsCopy();
  const copy = statSync(getRecordsCopyPath(), { throwIfNoEntry: false });
  // The library stays in its place when a full disk, for example, has no room for its last marks.
  if (!isUpToDate || !copy) return text.libraryDamagedDetail({ databasePath });
  // Once the library is closed: until then, windows store what their user was doing.
  process.once('exit', giveWayToCopy);
  return text.libraryCopyDetail({ databasePath, made: copy.mtime });
}
