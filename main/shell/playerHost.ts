/*
 * Gives the video player what it needs from the shell: how to start this program again, where the
 * preview window is, and a way back to the main window.
 */
import { app } from 'electron';
import type { PlayerHost } from '../player/index.ts';
import { bringMainWindowForward } from './menu/index.ts';
import { getSecondaryWindowNSCoords } from './previewWindow/index.ts';

export const playerHost: PlayerHost = {
  // Unpackaged, the executable is Electron itself and needs the application's path as its first
  // argument.
  ownProgram: () => ({
    bin: app.getPath('exe'),
    args: [
      ...(app.isPackaged ? [] : [app.getAppPath()]),
      ...['no-sandbox', 'use-mock-keychain']
        .filter((name) => app.commandLine.hasSwitch(name))
        .map((name) => `--${name}`),
      // Whoever debugs or drives the application finds the player's address in the log.
      ...(app.commandLine.hasSwitch('remote-debugging-port') ? ['--remote-debugging-port=0'] : []),
    ],
  }),
  previewFrame: getSecondaryWindowNSCoords,
  showMainWindow: bringMainWindowForward,
};
