import { existsSync } from 'node:fs';
import { getSetting, getTrashUnits, setSetting } from '../store/index.ts';
import { getTrashDir } from './trashFolder.ts';

const KEY = 'trashEnabled';

/** Off until the user turns it on. Earlier versions used the trash without asking, and where they did, it stays on. */
export function isTrashEnabled(): boolean {
  const chosen = getSetting(KEY);
  if (chosen !== null) return chosen === 'true';
  // The folder is made for the first file, and stays when it is emptied.
  return existsSync(getTrashDir()) || getTrashUnits().length > 0;
}

export const setTrashEnabled = (isEnabled: boolean) => setSetting(KEY, String(isEnabled));
