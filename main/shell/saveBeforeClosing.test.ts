import { EventEmitter } from 'node:events';
import { readFileSync } from 'node:fs';
import path from 'node:path';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { Page } from '../../bridge/main/index.ts';
import { makeTemporaryFolder } from '../../common/testing/temporaryFolder.ts';
import { setUserDataFolder } from '../userDataFolder.ts';
import {
  askAgain,
  closeAndWait,
  closeCompanionOf,
  hurryClosing,
  pageHasSaved,
  pageIsReloaded,
  pageReportsClosing,
  saveBeforeClosing,
} from './saveBeforeClosing.ts';

vi.mock('electron', () => ({ app: { focus() {} } }));

const userData = makeTemporaryFolder();
setUserDataFolder(userData);
let nextId = 1;

/** A window that behaves as Electron's: it closes unless someone prevents it. */
class FakeWindow extends EventEmitter {
  isOpen = true;
  isInDock = true;
  asked = 0;
  readonly page: Page;

  constructor(kind: Page['kind'] = 'preview') {
    super();
    this.page = {
      id: nextId++,
      kind,
      isDestroyed: () => !this.isOpen,
      send: () => void this.asked++,
    };
  }

  close() {
    let prevented = false;
    this.emit('close', { preventDefault: () => (prevented = true) });
    if (!prevented) this.destroy();
  }

  isMinimized = () => this.isInDock;
  showInactive() {}
  focus() {}

  restore() {
    this.isInDock = false;
  }

  destroy() {
    if (!this.isOpen) throw new Error('Object has been destroyed');
    this.isOpen = false;
    this.emit('closed');
  }
}

function openWindow(kind?: Page['kind'], closeCompanion?: () => Promise<boolean>): FakeWindow {
  const window = new FakeWindow(kind);
  saveBeforeClosing(window, window.page, closeCompanion);
  return window;
}

describe('a window that is asked to close', () => {
  beforeEach(() => {
    vi.useFakeTimers();
    return () => vi.useRealTimers();
  });

  it('closes when its page has saved', async () => {
    const window = openWindow();
    window.close();
    expect(window).toMatchObject({ isOpen: true, asked: 1 });

    pageHasSaved(window.page);
    expect(window.isOpen).toBe(false);
    expect(vi.getTimerCount()).toBe(0);
  });

  it('stays with its companion, whose user may think about that, and closes after it the next time', async () => {
    const companion = openWindow();
    const window = openWindow('main', async () => !companion.isOpen || closeAndWait(companion));
    const gone = closeAndWait(window);
    const mayClose = closeCompanionOf(window.page);
    pageReportsClosing(companion.page, 'waiting');
    vi.advanceTimersByTime(60_000);
    window.close();
    pageReportsClosing(companion.page, 'waiting');
    pageReportsClosing(companion.page, 'open');
    expect(await mayClose).toBe(false);
    pageReportsClosing(window.page, 'open');
    expect([await gone, window.isOpen, companion.isOpen]).toEqual([false, true, true]);

    window.close();
    const hasClosed = closeCompanionOf(window.page);
    expect(window.isOpen).toBe(true);
    pageHasSaved(companion.page);
    expect([await hasClosed, window.isOpen, companion.isOpen]).toEqual([true, true, false]);
    pageHasSaved(window.page);
    expect(window.isOpen).toBe(false);
  });

  it.each([
    ['preview', 2000],
    ['main', 10_000],
  ] as const)('is gone when its page never answers, not before, and noted: %s, %i ms', (kind, limitMs) => {
    const window = openWindow(kind);
    window.close();
    vi.advanceTimersByTime(limitMs - 1);
    expect(window.isOpen).toBe(true);
    vi.advanceTimersByTime(1);
    expect(window.isOpen).toBe(false);
    expect(readFileSync(path.join(userData, 'marks.log'), 'utf8')).toContain(`"window":"${kind}"`);
  });

  it('stays and is in view for as long as its page waits for the user, but saves for a limited time', async () => {
    const window = openWindow();
    const gone = closeAndWait(window);
    pageReportsClosing(window.page, 'waiting');
    vi.advanceTimersByTime(60_000);
    expect(window).toMatchObject({ isOpen: true, isInDock: false });
    pageReportsClosing(window.page, 'saving');
    vi.advanceTimersByTime(2000);
    expect(await gone).toBe(true);
    expect(window.isOpen).toBe(false);
  });

  it.each<[string, (page: Page) => void]>([
    ['its user has it stay', (page) => pageReportsClosing(page, 'open')],
    ['its page has died over the question, and was loaded again', pageIsReloaded],
  ])('can be closed later when %s', async (_what, callOff) => {
    const window = openWindow();
    const gone = closeAndWait(window);
    pageReportsClosing(window.page, 'waiting');
    callOff(window.page);
    expect(await gone).toBe(false);
    // A page that is being replaced may still finish what it had begun.
    pageReportsClosing(window.page, 'saving');
    pageHasSaved(window.page);
    vi.advanceTimersByTime(60_000);
    window.close();
    expect(window).toMatchObject({ isOpen: true, asked: 2 });
    vi.advanceTimersByTime(2000);
    expect(window.isOpen).toBe(false);
  });

  it('is not ended over its question when its page was loaded again while its companion was asked', async () => {
    const { promise: companionHasClosed, resolve: answer } = Promise.withResolvers<boolean>();
    const window = openWindow('main', () => companionHasClosed);
    window.close();
    const mayClose = closeCompanionOf(window.page);
    pageIsReloaded(window.page);
    window.close();
    pageReportsClosing(window.page, 'waiting');
    answer(false);
    await mayClose;
    vi.advanceTimersByTime(60_000);
    expect(window.isOpen).toBe(true);
  });

  it('is asked once more when it was asked again in the moment in which its user had it stay', async () => {
    const window = openWindow();
    const gone = closeAndWait(window);
    pageReportsClosing(window.page, 'waiting');
    askAgain();
    pageReportsClosing(window.page, 'open');
    expect(window).toMatchObject({ isOpen: true, asked: 3 });
    pageReportsClosing(window.page, 'saving');
    pageHasSaved(window.page);
    expect(await gone).toBe(true);
  });

  it('goes on saving when it is asked again', () => {
    const window = openWindow();
    window.close();
    vi.advanceTimersByTime(1500);
    window.close();
    expect(window).toMatchObject({ isOpen: true, asked: 2 });
    vi.advanceTimersByTime(500);
    expect(window.isOpen).toBe(false);
  });

  it('is closed by no answer but that of its own page', () => {
    const window = openWindow();
    const other = openWindow();
    pageHasSaved(other.page);
    window.close();
    pageHasSaved(other.page);
    expect([window.isOpen, other.isOpen]).toEqual([true, true]);
  });

  // The last test, since nothing takes back that the system ends.
  it('is gone within its time when the system ends, whatever its page waits for', () => {
    const window = openWindow();
    window.close();
    pageReportsClosing(window.page, 'waiting');
    hurryClosing();
    pageReportsClosing(window.page, 'waiting');
    expect(window.asked).toBe(2);
    vi.advanceTimersByTime(2000);
    expect(window.isOpen).toBe(false);
  });
});
