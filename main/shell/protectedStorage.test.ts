/*
 * Tests the storage of secrets against a map in place of the settings and a toy cipher in place of
 * the system's. The tests change the shared state to take protection away or to swap the key.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { forgetSecret, protectedSecret, readSecret, writeSecret } from './protectedStorage.ts';

/**
 * Vitest moves the mocks above the imports, so what they use has to be created this early too.
 */
const { settings, system } = vi.hoisted(() => ({
  settings: new Map<string, string>(),
  system: { isProtected: true, key: 'this computer' },
}));

vi.mock('../store/index.ts', () => ({
  getSetting: (key: string) => settings.get(key) ?? null,
  setSetting: (key: string, value: string) => settings.set(key, value),
}));

vi.mock('electron', () => ({
  safeStorage: {
    // Any backend but "basic_text" will do; the code asks for it on Linux alone.
    getSelectedStorageBackend: () => 'gnome_libsecret',
    isAsyncEncryptionAvailable: async () => system.isProtected,
    // Puts the key before the text and reverses both: "abc" becomes "cba|retupmoc siht".
    encryptStringAsync: async (text: string) => Buffer.from([...`${system.key}|${text}`].reverse().join('')),
    decryptStringAsync: async (encrypted: Buffer) => {
      const [key, result] = [...encrypted.toString()].reverse().join('').split('|');
      if (key !== system.key) throw new Error('wrong key');
      return { result, shouldReEncrypt: false };
    },
  },
}));

beforeEach(() => {
  settings.clear();
  Object.assign(system, { isProtected: true, key: 'this computer' });
});

it('keeps a secret that the settings do not show', async () => {
  expect(await writeSecret('token', 'abc')).toBe(true);
  expect(settings.get('token')).not.toContain('abc');
  expect(await readSecret('token')).toBe('abc');
});

it('reads a plain value of an earlier version and protects it', async () => {
  settings.set('token', 'abc');
  expect(await readSecret('token')).toBe('abc');
  expect(settings.get('token')).not.toContain('abc');
  expect(await readSecret('token')).toBe('abc');
});

it('stores nothing where the system offers no protection', async () => {
  await writeSecret('token', 'old');
  system.isProtected = false;
  expect(await writeSecret('token', 'abc')).toBe(false);
  // The old secret is gone too, since a failed write still empties the setting.
  expect(await readSecret('token')).toBeNull();
});

it('keeps a secret in memory alone where the system offers no protection', async () => {
  system.isProtected = false;
  const secret = protectedSecret('token');
  await secret.write('abc');
  expect([await secret.read(), settings.get('token')]).toEqual(['abc', '']);
  // Writing an empty secret clears the copy in memory as well.
  await secret.write('');
  expect(await secret.read()).toBeNull();
});

it('does not bring back what was forgotten meanwhile', async () => {
  settings.set('token', 'abc');
  // The lock runs these one after another, so the forgetting comes last, after both encryptions
  // have been stored.
  await Promise.all([readSecret('token'), writeSecret('token', 'new'), forgetSecret('token')]);
  expect(await readSecret('token')).toBeNull();
});

it('has no secret after a move to another computer', async () => {
  const complaint = vi.spyOn(console, 'error').mockReturnValue();
  await writeSecret('token', 'abc');
  system.key = 'another computer';
  expect(await readSecret('token')).toBeNull();
  // The failed decryption is logged once and answered with null, not thrown.
  expect(complaint).toHaveBeenCalledOnce();
});
