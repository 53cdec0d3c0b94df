import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import type { SafeStorage } from 'electron';
import { app } from './app.ts';

const CIPHER = 'aes-256-gcm';
const NONCE_LENGTH = 12;
const TAG_LENGTH = 16;

/** Kept in a file that only its owner can read, since no password store of the system can be counted on. */
function key(): Buffer {
  const folder = app.getPath('userData');
  const file = path.join(folder, 'local-shell-key');
  mkdirSync(folder, { recursive: true });
  try {
    writeFileSync(file, randomBytes(32), { flag: 'wx', mode: 0o600 });
  } catch {
    // It exists already; should it not be readable, the next line says why.
  }
  return readFileSync(file);
}

function encryptString(text: string): Buffer {
  const nonce = randomBytes(NONCE_LENGTH);
  const cipher = createCipheriv(CIPHER, key(), nonce);
  const encrypted = [cipher.update(text, 'utf8'), cipher.final()];
  return Buffer.concat([nonce, cipher.getAuthTag(), ...encrypted]);
}

function decryptString(encrypted: Buffer): string {
  const decipher = createDecipheriv(CIPHER, key(), encrypted.subarray(0, NONCE_LENGTH));
  decipher.setAuthTag(encrypted.subarray(NONCE_LENGTH, NONCE_LENGTH + TAG_LENGTH));
  const text = decipher.update(encrypted.subarray(NONCE_LENGTH + TAG_LENGTH));
  return Buffer.concat([text, decipher.final()]).toString();
}

export const safeStorage: Pick<
  SafeStorage,
  | 'isEncryptionAvailable'
  | 'encryptString'
  | 'decryptString'
  | 'isAsyncEncryptionAvailable'
  | 'encryptStringAsync'
  | 'decryptStringAsync'
  | 'getSelectedStorageBackend'
> = {
  isEncryptionAvailable: () => true,
  encryptString,
  decryptString,
  isAsyncEncryptionAvailable: async () => true,
  encryptStringAsync: async (text) => encryptString(text),
  decryptStringAsync: async (encrypted) => ({ result: decryptString(encrypted), shouldReEncrypt: false }),
  getSelectedStorageBackend: () => 'unknown',
};
