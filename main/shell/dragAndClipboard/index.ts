/*
 * Registers two bridge operations: 'startDrag' begins a native drag in the page that asked for it,
 * and 'copyFilesToClipboard' passes the paths on with the platform.
 */
import { existsSync } from 'node:fs';
import { nativeImage, webContents } from 'electron';
import { handle, listen } from '../../../bridge/main/index.ts';
import { isDiskSlow } from '../../volumes/index.ts';
import { copyFiles } from './copyFiles.ts';
import { FALLBACK_ICON } from './fallbackIcon.ts';

/** Lets the user drag files out of a window, and copy them to paste them elsewhere. */
export function registerDragIPC(): void {
  const fallbackIcon = nativeImage.createFromDataURL(FALLBACK_ICON);

  listen('startDrag', (sender, filePaths, dragImage = '') => {
    // The slow-disk test comes first because existsSync blocks the main process until the disk
    // answers.
    const files = filePaths.filter((filePath) => !isDiskSlow(filePath) && existsSync(filePath));
    const [file] = files;
    if (!file) return;
    // Without a dragImage the buffer has no bytes, the image is empty, and the fallback icon is
    // dragged instead.
    const drawn = nativeImage.createFromBuffer(pngBytesOf(dragImage));
    webContents.fromId(sender.id)?.startDrag({ file, files, icon: drawn.isEmpty() ? fallbackIcon : drawn });
  });
  handle('copyFilesToClipboard', (_sender, filePaths) => copyFiles(process.platform, filePaths));
}

const pngBytesOf = (dragImage: string) =>
  Buffer.from(dragImage.replace(/^data:image\/png;base64,/, ''), 'base64');
