import type { PersistedFolder } from '../../common/library/folders.ts';
import { deleteSettingsByPrefix, getSetting, setSetting } from '../store/index.ts';

/** What is remembered of a root wherever it is mounted: the card that it belongs to, whether it has had guests. */
type Note = 'card' | 'guests';
type Root = Pick<PersistedFolder, 'id'>;

const prefixOf = ({ id }: Root) => `root:${id}:`;

export const noteOf = (root: Root, note: Note) => getSetting(prefixOf(root) + note);
export const setNote = (root: Root, note: Note, text: string) => setSetting(prefixOf(root) + note, text);
export const deleteNotes = (root: Root) => deleteSettingsByPrefix(prefixOf(root));
