import { statSync } from 'node:fs';
import path from 'node:path';
import { dialog } from 'electron';
import { messageOf } from '../../common/base/errors.ts';
import { getCurrentTroubleMessages } from '../i18n/index.ts';
import { asLibraryUnavailable, getRecordsCopyPath, updateRecordsCopy } from '../store/index.ts';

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
      return [
        text.libraryDamagedTitle,
        text.libraryDamagedMessage({ reason }),
        text.libraryDamagedDetail({ databasePath: trouble.path }),
        ...adviceOnCopy(),
      ];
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

function adviceOnCopy(): string[] {
  updateRecordsCopy();
  const copyPath = getRecordsCopyPath();
  const copy = statSync(copyPath, { throwIfNoEntry: false });
  return copy ? [getCurrentTroubleMessages().libraryCopyDetail({ copyPath, made: copy.mtime })] : [];
}
