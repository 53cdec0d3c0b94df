// For tests: the operations as windows use them, and small pictures.
import { utimesSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import sharp from 'sharp';
import { afterAll, afterEach, beforeAll, beforeEach, vi } from 'vitest';
import { addPage, openChannels, removePage } from '../../../bridge/main/index.ts';
import { makeTemporaryFolder } from '../../../common/testing/temporaryFolder.ts';
import { closeLibrary, openLibrary } from '../../store/index.ts';
import { setUserDataFolder } from '../../userDataFolder.ts';
import { registerEditedPicturesIPC } from '../editedPictures.ts';
import { registerThumbnailIPC } from '../operations.ts';

type Run = Parameters<Parameters<typeof openChannels>[0]['handle']>[1];
/**
 * Filled once for the whole test file. `ask` takes handlers from here and runs them directly.
 */
const operations = new Map<string, Run>();
/**
 * Set anew before each test, so `photos` and `writePhoto` work only from then on, not while tests
 * are being declared.
 */
let folder: string;

/** The events pushed to the window, oldest first. */
export const pushed: { channel: string; payload: unknown }[] = [];
export const pushedOn = (channel: string) =>
  pushed.filter((each) => each.channel === channel).map(({ payload }) => payload);

/** A busy machine takes its time. */
export const eventually = (assertion: () => void) => vi.waitFor(assertion, 15_000);

export const photos = (...names: string[]) => path.join(folder, ...names);

/** Each test gets a library and a window. */
export function withWindow(): void {
  beforeAll(() => {
    registerThumbnailIPC();
    registerEditedPicturesIPC();
    const note = (channel: string, run: Run) => void operations.set(channel, run);
    // Both kinds of channel land in one map, so `ask` need not know which kind it calls.
    openChannels({ handle: note, on: note }, () => true);
  });
  beforeEach(() => {
    folder = makeTemporaryFolder();
    setUserDataFolder(folder);
    openLibrary();
    // Emptied in place, because importing tests hold this very array.
    pushed.length = 0;
    addPage({
      id: 1,
      kind: 'main',
      isDestroyed: () => false,
      send: (channel, payload) => void pushed.push({ channel, payload }),
    });
  });
  afterEach(() => {
    removePage(1);
    closeLibrary();
  });
  afterAll(() => operations.clear());
}

export async function ask(channel: string, ...sent: unknown[]): Promise<unknown> {
  // A channel that was not registered gives undefined instead of an error.
  return operations.get(channel)?.({ sender: { id: 1 }, senderFrame: { url: '', parent: null } }, ...sent);
}

/** A picture whose corners differ. */
export function cornersPicture(width: number, height: number) {
  // Each tile covers a quarter: at 40 by 20 it is 20 by 10, with green at left 20 and blue at top
  // 10. The bottom right stays white. Both sides must be even, as sharp takes only whole offsets.
  const corner = (colour: string, left: number, top: number) => ({
    input: { create: { width: width / 2, height: height / 2, channels: 3 as const, background: colour } },
    left,
    top,
  });
  return sharp({ create: { width, height, channels: 3, background: 'white' } }).composite([
    corner('red', 0, 0),
    corner('green', width / 2, 0),
    corner('blue', 0, height / 2),
  ]);
}

/** Writes a file that looks as if it had been there for long. */
export function writePhoto(name: string, content: Buffer | string, time = 1_000): string {
  const filePath = photos(name);
  writeFileSync(filePath, content);
  // Must follow the write, which sets the current time. Rewriting a name with the same `time`
  // leaves the modification time as it was, so pass another to make a file look changed.
  utimesSync(filePath, time, time);
  return filePath;
}
