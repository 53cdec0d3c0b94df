/*
 * Lends the critique part Electron's locale and clipboard, and a token held by protectedSecret.
 * PNG bytes are copied into a new array before they become a Blob.
 */
import { app, ClipboardItem, clipboard } from 'electron';
import type { CritiqueHost } from '../critique/index.ts';
import { protectedSecret } from './protectedStorage.ts';

export const critiqueHost: CritiqueHost = {
  locale: () => app.getLocale(),
  brimloreToken: protectedSecret('brimlore_api_token'),
  copyText: (text) => clipboard.writeText(text),
  copyPng: (png) =>
    clipboard.write([
      new ClipboardItem({ 'image/png': new Blob([new Uint8Array(png)], { type: 'image/png' }) }),
    ]),
};
