import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import path from 'node:path';
import type { Shell } from 'electron';
import { hasDisplay, isDriven } from './display.ts';

/** What the application has asked the system to open. In tests, nothing opens. */
const opened: { how: 'path' | 'address' | 'folder'; target: string }[] = [];

function open(how: (typeof opened)[number]['how'], target: string): void {
  opened.push({ how, target });
  if (isDriven || !hasDisplay) return;
  const opener = process.platform === 'darwin' ? 'open' : 'xdg-open';
  const toOpen = how === 'folder' ? path.dirname(target) : target;
  spawn(opener, [toOpen], { detached: true, stdio: 'ignore' })
    .on('error', ({ message }) => console.error(`${toOpen} could not be opened: ${message}`))
    .unref();
}

export const shell = {
  opened,
  async openPath(file) {
    if (!existsSync(file)) return `The file does not exist: ${file}`;
    open('path', file);
    return '';
  },
  async openExternal(address) {
    open('address', address);
  },
  showItemInFolder: (file) => open('folder', file),
} satisfies Pick<Shell, 'openPath' | 'openExternal' | 'showItemInFolder'> & { opened: typeof opened };
