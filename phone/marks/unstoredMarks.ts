/**
 * The marks that the desktop has yet to store, oldest first. Until then they lie over whatever it answers. They are kept
 * on the phone, which may drop a page that rests in the background, and are shared by all pages that are open there.
 */
import { difference, isEqual, union } from 'es-toolkit';
import { CUSTOM_TAG_MAX_PER_FILE } from '../../common/library/customTags.ts';
import type { RemoteFileId, RemoteFileItem } from '../../common/remote/library.ts';
import { preferences } from '../page/preferences.ts';
import { createState, update } from '../page/state.ts';

export type Mark = { key: 'rating' | 'colorLabel'; value: number } | { key: 'customTagIds'; value: string[] };

export type UnstoredMark = Mark & {
  /** The photo as it was shown when the user marked it. */
  file: RemoteFileItem;
  /** Its capture time, if the phone knew it. Null when it has none. */
  takenAt?: string | null | undefined;
  madeAt: number;
};

export const unstored = createState({ marks: preferences.unstoredMarks.read() });

export function readUnstored(): readonly UnstoredMark[] {
  const marks = preferences.unstoredMarks.read();
  if (!isEqual(marks, unstored.marks)) update(unstored, { marks });
  return marks;
}

function change(edit: (marks: readonly UnstoredMark[]) => UnstoredMark[]): void {
  preferences.unstoredMarks.write(edit(readUnstored()));
  readUnstored();
}

export const addUnstored = (mark: UnstoredMark) => change((marks) => [...marks, mark]);

export const removeUnstored = (mark: UnstoredMark) =>
  change((marks) => marks.filter((each) => !isEqual(each, mark)));

export const followUnstored = (fileId: RemoteFileId, id: RemoteFileId) =>
  change((marks) =>
    marks.map((mark) => (mark.file.id === fileId ? { ...mark, file: { ...mark.file, id } } : mark)),
  );

/** Tags join those that the photo has got elsewhere. */
export function withMark(file: RemoteFileItem, { key, value, file: shown }: UnstoredMark): RemoteFileItem {
  if (key !== 'customTagIds') return { ...file, [key]: value };
  const [stored, before] = [file.customTagIds ?? [], shown.customTagIds ?? []];
  const joined = union(difference(stored, difference(before, value)), difference(value, before));
  return { ...file, customTagIds: joined.slice(0, CUSTOM_TAG_MAX_PER_FILE) };
}

/** The photo as it is to be shown. */
export const withUnstored = (file: RemoteFileItem): RemoteFileItem =>
  unstored.marks.filter((mark) => mark.file.id === file.id).reduce(withMark, file);
