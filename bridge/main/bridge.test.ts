import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import {
  addPage,
  broadcastAll,
  broadcastExceptSender,
  type Channels,
  checkEveryOperationIsAnswered,
  handle,
  listen,
  openChannels,
  type PageKind,
  removePage,
  sendToMainWindow,
} from './index.ts';

const received: string[] = [];

function openPage(id: number, kind: PageKind, send?: () => void) {
  const page = {
    id,
    kind,
    destroyed: false,
    isDestroyed: () => page.destroyed,
    send: send ?? ((channel: string) => void received.push(`${kind} ${channel}`)),
  };
  addPage(page);
  return page;
}

beforeEach(() => {
  received.length = 0;
});
afterEach(() => {
  for (const id of [1, 2, 3]) removePage(id);
});

describe('pushes', () => {
  const rating = { filePaths: ['/a'], rating: 3 };

  it('reach all windows, all but the sender, or the main window', () => {
    openPage(1, 'preview');
    const main = openPage(2, 'main');

    broadcastAll('onRatingUpdated', rating);
    broadcastExceptSender(main, 'onRatingUpdated', rating);
    sendToMainWindow('onOpenSettings');
    expect(received).toEqual([
      'preview rating:updated',
      'main rating:updated',
      'preview rating:updated',
      'main open-settings',
    ]);
  });

  it('pass over windows that have gone, or go at that moment', () => {
    openPage(1, 'main').destroyed = true;
    const closing = openPage(2, 'remote-edit-worker', () => {
      closing.destroyed = true;
      throw new Error('Object has been destroyed');
    });
    openPage(3, 'preview');

    broadcastAll('onRatingUpdated', rating);
    sendToMainWindow('onOpenSettings');
    expect(received).toEqual(['preview rating:updated']);
  });
});

describe('operations', () => {
  type Answer = Parameters<Channels['handle']>[1];
  const answers = new Map<string, Answer>();
  const channels: Channels = {
    handle: (channel, answer) => void answers.set(channel, answer),
    on: (channel, react) => void answers.set(channel, react),
  };
  const isOwnAddress = (address: string) => address.startsWith('app:');
  const from = (id: number, url = 'app:main', parent: unknown = null) => ({
    sender: { id },
    senderFrame: { url, parent },
  });
  const ask = (channel: string, ...message: Parameters<Answer>) => answers.get(channel)?.(...message);

  it('are answered once each', () => {
    handle('setRating', (sender, filePaths, rating) => {
      broadcastExceptSender(sender, 'onRatingUpdated', { filePaths, rating });
      received.push('stored');
    });
    expect(() => handle('setRating', () => {})).toThrow('Two registrations answer "setRating"');

    listen('showInFinder', (_sender, filePath) => void received.push(`shown ${filePath}`));
    openChannels(channels, isOwnAddress);
    openPage(1, 'main');
    openPage(2, 'preview');
    ask('set-rating', from(1), ['/a'], 3);
    ask('show-in-finder', from(1), '/a');
    expect(received).toEqual(['preview rating:updated', 'stored', 'shown /a']);
  });

  it('fail the start when nobody answers one', () => {
    expect(checkEveryOperationIsAnswered).toThrow('Nothing answers');
  });

  it.each([
    ['a window that is not registered', from(9)],
    ['a page from elsewhere', from(1, 'https://example.org')],
    ['a frame inside our page', from(1, 'app:main', {})],
    ['a frame that has gone', { sender: { id: 1 }, senderFrame: null }],
  ])('are refused to %s', (_who, message) => {
    openPage(1, 'main');
    expect(() => ask('set-rating', message, ['/a'], 3)).toThrow('refused');
    expect(received).toEqual([]);
  });
});
