// What the tests start: the local shell, or the Electron whose binary `KIVOMA_ELECTRON` names.
import path from 'node:path';

export const project = path.resolve(import.meta.dirname, '../..');
const electron = process.env.KIVOMA_ELECTRON;

export const shellProgram = electron ?? path.join(project, 'local-shell/electron');

/** They come before the application's folder. */
export const shellArguments = electron
  ? [
      '-r',
      path.join(import.meta.dirname, 'answerDialogs.cjs'),
      // A window goes on at full rate behind the others, and macOS asks for no password.
      '--disable-backgrounding-occluded-windows',
      '--disable-renderer-backgrounding',
      '--disable-background-timer-throttling',
      '--use-mock-keychain',
    ]
  : [];

/** The local shell draws without a display, so that tests open no windows on a developer's screen. */
export const withoutDisplay: Record<string, string> = electron ? {} : { DISPLAY: '', WAYLAND_DISPLAY: '' };
