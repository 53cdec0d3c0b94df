import type { PersistedFolder } from '../../common/library/folders.ts';
import { deleteSettingsByPrefix, getSetting, setSetting } from '../store/index.ts';

/** Setting keys of a root, kept wherever it is mounted: the card it belongs to, whether it has had a foreign volume. */
const KEYS = { card: 'card', foreignVolume: 'guests' };
type RootSetting = keyof typeof KEYS;
type Root = Pick<PersistedFolder, 'id'>;

const prefixOf = ({ id }: Root) => `root:${id}:`;

export const getRootSetting = (root: Root, setting: RootSetting) =>
  getSetting(prefixOf(root) + KEYS[setting]);
export const setRootSetting = (root: Root, setting: RootSetting, text: string) =>
  setSetting(prefixOf(root) + KEYS[setting], text);
export const deleteRootSettings = (root: Root) => deleteSettingsByPrefix(prefixOf(root));
