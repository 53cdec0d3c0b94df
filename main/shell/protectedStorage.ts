// Small secrets of the user, such as the key to an outside service: stored among the settings, encrypted with
// a key that the system keeps for this user.

import { safeStorage } from 'electron';
import { Mutex } from 'es-toolkit';
import { withLock } from '../../common/base/withLock.ts';
import type { Secret } from '../../common/services/secret.ts';
import { getSetting, setSetting } from '../store/index.ts';

/** Distinguishes an encrypted value from a plain one, which earlier versions stored. */
const MARK = 'protected:';

/** What is still being encrypted must not bring back what was forgotten meanwhile. */
const mutex = new Mutex();

/** The secret of one setting. Where the system offers no protection, it lasts only while the application runs. */
export function protectedSecret(setting: string): Secret {
  let unstored: string | null = null;
  return {
    read: async () => (await readSecret(setting)) ?? unstored,
    async write(secret) {
      unstored = secret || null;
      if (!secret) await forgetSecret(setting);
      else if (await writeSecret(setting, secret)) unstored = null;
    },
  };
}

/** Null when there is none, or when the system can't decrypt it any more, as on another computer. */
export const readSecret = (setting: string): Promise<string | null> =>
  withLock(mutex, async () => {
    const stored = getSetting(setting);
    if (!stored) return null;
    if (stored.startsWith(MARK)) return decrypt(setting, stored.slice(MARK.length));
    if (await isProtectionAvailable()) setSetting(setting, await encrypt(stored));
    return stored;
  });

/**
 * Answers false when the system offers no protection. Nothing is stored then, and the caller can keep the
 * secret only for as long as the application runs.
 */
export const writeSecret = (setting: string, secret: string): Promise<boolean> =>
  withLock(mutex, async () => {
    const canProtect = await isProtectionAvailable();
    setSetting(setting, canProtect ? await encrypt(secret) : '');
    return canProtect;
  });

export const forgetSecret = (setting: string): Promise<void> =>
  withLock(mutex, async () => setSetting(setting, ''));

/** Without a password store, Linux encrypts with a key that everybody knows. */
async function isProtectionAvailable(): Promise<boolean> {
  if (process.platform === 'linux' && safeStorage.getSelectedStorageBackend() === 'basic_text') return false;
  return safeStorage.isAsyncEncryptionAvailable();
}

async function encrypt(secret: string): Promise<string> {
  return MARK + (await safeStorage.encryptStringAsync(secret)).toString('base64');
}

async function decrypt(setting: string, encrypted: string): Promise<string | null> {
  try {
    return (await safeStorage.decryptStringAsync(Buffer.from(encrypted, 'base64'))).result;
  } catch (error) {
    console.error(`[protected storage] "${setting}" can't be decrypted:`, error);
    return null;
  }
}
