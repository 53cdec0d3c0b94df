/*
 * Checks the object that a page calls, with an event emitter in place of the real channels. One
 * table calls methods and compares the message that goes out; the other pushes values in and
 * compares what the callback gets. Each case opens its own page, so no messages or listeners carry
 * over.
 */
import { EventEmitter } from 'node:events';
import { describe, expect, it, vi } from 'vitest';
import type { VexaApi } from '../contract/index.ts';
import { type PageChannels, vexaApi } from './vexaApi.ts';

/** A page whose messages are kept, and which can be pushed to. */
function openPage() {
  const sent: unknown[][] = [];
  const emitter = new EventEmitter();
  // Both `invoke` and `send` record here, so a test sees the channel and values but not which of
  // the two carried them.
  const keep = (...message: unknown[]) => void sent.push(message);
  const channels: PageChannels = {
    // The message is kept before the promise is returned, so tests can read `sent` without
    // awaiting the call.
    invoke: async (...message) => keep(...message),
    send: keep,
    on: (channel, listener) => emitter.on(channel, listener),
    off: (channel, listener) => emitter.off(channel, listener),
  };
  const api = vexaApi(channels, (run, given) => run(given));
  // The empty object takes the place of the message that listeners get first; callbacks must never
  // see it.
  const push = (channel: string, ...values: unknown[]) => emitter.emit(channel, {}, ...values);
  return { api, sent, push };
}

describe('what a page sends', () => {
  const picture = new Uint8Array([1, 2]);
  // Each case gives a call and the whole message expected: the channel, then the shaped values.
  // Arguments left out must show up as their defaults, such as the `false` after `['/a']`.
  it.each<[string, (api: VexaApi) => unknown, unknown[]]>([
    ['as given', (api) => api.setRating(['/a'], 3), ['set-rating', ['/a'], 3]],
    ['retry', (api) => api.batchGenerateThumbnails(['/a']), ['batch-generate-thumbnails', ['/a'], false]],
    ['options', (api) => api.createEditVariant('/a', null), ['edit-variants:create', '/a', {}]],
    [
      'settings',
      (api) => api.exportRequestFromSecondary(['/a']),
      ['export:request-from-secondary', ['/a'], null],
    ],
    [
      'crop',
      (api) => api.remoteWebPushEditParams('/a', '{}'),
      ['remote-web:push-edit-params', '/a', '{}', null],
    ],
    ['variant', (api) => api.photoReviewGet('/a'), ['photo-review:get', '/a', 'original']],
    [
      'variant and picture',
      (api) => api.photoReviewRun('/a', 'edited', picture),
      ['photo-review:run', '/a', 'edited', picture],
    ],
    ['mode', (api) => api.loupedeckNotifyMode('edit'), ['loupedeck:notify-mode', { mode: 'edit' }]],
    ['active', (api) => api.loupedeckSetEditActive(true), ['loupedeck:set-edit-active', { active: true }]],
  ])('%s', (_what, call, message) => {
    const { api, sent } = openPage();
    call(api);
    expect(sent).toEqual([message]);
  });
});

describe('what callbacks receive', () => {
  const scan = { folderPaths: ['/a'], mode: 'full' };
  // The pushed and received values differ where the contract reshapes them: a pushed null is
  // dropped, a scan without details becomes an empty delta scan, and thumbnail paths arrive
  // second, after null.
  it.each<[keyof VexaApi & `on${string}`, string, unknown[], unknown[]]>([
    [
      'onRatingUpdated',
      'rating:updated',
      [{ filePaths: ['/a'], rating: 3 }],
      [{ filePaths: ['/a'], rating: 3 }],
    ],
    ['onWorkspaceChanged', 'workspace:changed', [null], []],
    ['onScanComplete', 'scan-complete', [scan], [scan]],
    ['onScanComplete', 'scan-complete', [], [{ folderPaths: [], mode: 'delta' }]],
    ['onThumbnailUpdated', 'thumbnail-updated', [['/a']], [null, ['/a']]],
    ['onVideoPlayerApplyFileLut', 'video-player-apply-file-lut', ['/a', '/lut'], ['/a', '/lut']],
    ['onVideoPlayerExtractFrame', 'video-player-extract-frame', ['/a', 1.5, null], ['/a', 1.5, null]],
  ])('%s, pushed with %s', (name, channel, pushed, received) => {
    const { api, push } = openPage();
    const callback = vi.fn();
    api[name](callback);
    push(channel, ...pushed);
    expect(callback.mock.calls).toEqual([received]);
  });

  it('ends one of two subscriptions of the same callback', () => {
    const { api, push } = openPage();
    const callback = vi.fn();
    const stopFirst = api.onOpenSettings(callback);
    api.onOpenSettings(callback);

    stopFirst();
    // Stopping twice must not end the second subscription, which would leave no calls instead of
    // one.
    stopFirst();
    push('open-settings');
    expect(callback).toHaveBeenCalledTimes(1);
  });
});
