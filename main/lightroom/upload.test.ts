/*
 * Tests uploads from end to end, with real files and real HTTP requests to a local server that
 * plays the service. A library is opened before each test, because the settings and the upload
 * queue are stored there. `signedIn` then provides a connected account, three small files and an
 * `upload` that takes bare file names. Tests steer the server through `mishaps`, `onStep` and its
 * plain fields, and then compare the result, the queue and the hashes of what arrived.
 */
import { hash } from 'node:crypto';
import { once } from 'node:events';
import { truncateSync, utimesSync, writeFileSync } from 'node:fs';
import { createServer, request } from 'node:http';
import path from 'node:path';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { openLibrary, setSetting } from '../store/index.ts';
import { withTemporaryUserData } from '../store/testing/temporaryLibrary.ts';
import { userDataFolder } from '../userDataFolder.ts';
import { normalizeLightroomDate } from './captureDate.ts';
import { CHUNK_SIZE } from './master.ts';
import { setEnabled } from './settings.ts';
import { exampleAccount } from './testing/exampleAccount.ts';
import { uploadAssets } from './upload.ts';
import { getAbandonedUploads, getPendingUploadQueue } from './uploadQueue.ts';

withTemporaryUserData();
// `void` drops the return value, since Vitest would call a function returned from beforeEach as a
// cleanup.
beforeEach(() => void openLibrary());

const pathOf = (name: string) => path.join(userDataFolder(), name);
/**
 * Each of the three names has five characters, so each file holds 1,000,000 bytes.
 */
const contentOf = (name: string) => name.repeat(200_000);
const mastersOf = (...names: string[]) =>
  Object.fromEntries(names.map((name) => [name, hash('sha256', contentOf(name))]));

async function signedIn() {
  // Uploads that fail are logged, and many tests make them fail on purpose.
  vi.spyOn(console, 'error').mockReturnValue();
  const account = await exampleAccount();
  onTestFinished(account[Symbol.dispose]);
  await account.signIn();
  for (const name of ['a.JPG', 'b.nef', 'c.tif']) writeFileSync(pathOf(name), contentOf(name));
  /** As each file begins. */
  const queues: string[] = [];
  // Writes the queue as one string of names without extensions, such as `abc`, so that its
  // shrinking can be compared at a glance.
  const noteQueue = () =>
    queues.push(
      getPendingUploadQueue()
        .map((each) => path.parse(each).name)
        .join(''),
    );
  const upload = (...names: string[]) => uploadAssets(account.host, names.map(pathOf), noteQueue);
  return { ...account, queues, upload };
}

it('sends each file untouched, and none twice', async () => {
  const { service, upload } = await signedIn();
  // The file's repeated text holds no capture time. The date expected below is this modification
  // time, cut to whole seconds.
  utimesSync(pathOf('a.JPG'), 0, new Date('2024-05-01T12:34:56.789Z'));
  await upload('a.JPG');
  expect([...service.assets.values()][0]).toMatchObject({
    contentType: 'image/jpeg',
    ranges: [undefined],
    payload: {
      captureDate: '2024-05-01T12:34:56',
      importSource: {
        importedOnDevice: 'my-key',
        importedBy: 'me',
        importTimestamp: '2026-01-01T00:00:00.000Z',
      },
    },
  });
  // The service already holds the hash of a.JPG, so that file is skipped. The two master requests
  // counted below belong to one upload of each file.
  expect(await upload('a.JPG', 'b.nef')).toEqual({
    success: true,
    uploadedCount: 1,
    skippedCount: 1,
    failedPaths: [],
    skippedPaths: [pathOf('a.JPG')],
    waitingPaths: [],
  });
  expect(service.masters()).toEqual(mastersOf('a.JPG', 'b.nef'));
  expect(service.steps.filter((step) => step === 'master')).toHaveLength(2);
});

it('goes on after a file that fails, and completes its asset the next time', async () => {
  const { service, upload, queues } = await signedIn();
  // a.JPG uses up the first entry and gets through. b.nef is cut off twice, is tried again and
  // then gets the 401, which is final. c.tif finds the list empty.
  service.mishaps.master = [undefined, 'cut', 'cut', 401];
  expect(await upload('a.JPG', 'b.nef', 'c.tif')).toMatchObject({
    success: false,
    uploadedCount: 2,
    failedPaths: [pathOf('b.nef')],
    error: 'Upload failed 401: refused',
  });
  // A failed file leaves the queue like a sent one: after b.nef has failed, just `c` is left, and
  // at the end nothing.
  expect([...queues, getPendingUploadQueue()]).toEqual(['abc', 'bc', 'c', []]);
  // The asset of b.nef exists from the first attempt but has no master, so the file counts as
  // uploaded and not as skipped.
  expect(await upload('b.nef')).toMatchObject({ success: true, uploadedCount: 1 });
  expect(service.masters()).toEqual(mastersOf('a.JPG', 'b.nef', 'c.tif'));
});

it('leaves in the queue what finds no connection, but not a file on which the service hangs up', async () => {
  const { service, upload } = await signedIn();
  const cut = Array<'cut'>(3).fill('cut');
  // Three cuts use up the tries of one request. a.JPG fails, but the catalog then answers, so the
  // upload goes on; b.nef gets through; for c.tif the catalog is cut off too, which ends the
  // upload. The first catalog entry is for the preflight.
  service.mishaps = { asset: [...cut, undefined, ...cut], catalog: [undefined, undefined, ...cut] };
  const files = ['a.JPG', 'b.nef', 'c.tif'];
  const waiting = {
    failedPaths: [],
    waitingPaths: [pathOf('c.tif')],
    error: expect.stringContaining('reached'),
  };
  // `failedPaths` has to follow the spread, because it replaces the empty list in `waiting`.
  expect(await upload(...files)).toMatchObject({
    ...waiting,
    success: false,
    uploadedCount: 1,
    failedPaths: [pathOf('a.JPG')],
  });
  expect(getAbandonedUploads()).toEqual([pathOf('c.tif')]);
  // Now the preflight itself finds no connection. c.tif counts as waiting because the earlier
  // upload left it in the queue. The three cuts are then used up, and the last upload succeeds.
  service.mishaps = { account: cut };
  expect(await upload('c.tif')).toMatchObject(waiting);
  expect(await upload('c.tif')).toMatchObject({ success: true, uploadedCount: 1 });
});

it('does not take its own empty asset for the photo when a reply was lost', async () => {
  const { service, upload } = await signedIn();
  // The asset is created, but the client never hears of it. Its next try gets a 412 for its own
  // asset, which has no master yet, so the photo must still be sent.
  service.mishaps.asset = ['lost reply'];
  expect(await upload('a.JPG')).toMatchObject({ uploadedCount: 1 });
  expect(service.masters()).toEqual(mastersOf('a.JPG'));
  // This time the lost reply is itself a 412. The repeated request gets another, and as the asset
  // now has its master, the file is skipped.
  service.mishaps.asset = ['lost reply'];
  expect(await upload('a.JPG')).toMatchObject({ uploadedCount: 0, skippedCount: 1 });
});

// Four requests pass through the proxy: account, catalog, asset and master. The SOCKS5 entry is
// passed over for the next one, while a leading DIRECT means that the proxy sees nothing.
it.each([
  ['PROXY ours; DIRECT', 4],
  ['SOCKS5 other:1080;PROXY ours', 4],
  ['DIRECT; PROXY ours', 0],
])('follows the system where it chooses %s', async (choice, expected) => {
  const { service, host, upload } = await signedIn();
  let passedOn = 0;
  const proxy = createServer((incoming, outgoing) => {
    passedOn++;
    const { url = '', method, headers } = incoming;
    // A plain HTTP proxy is sent the full address as the request's URL, so it can be passed on as
    // it stands.
    const onward = request(url, { method, headers }, (reply) =>
      reply.pipe(outgoing.writeHead(reply.statusCode ?? 502, reply.headers)),
    );
    incoming.pipe(onward);
  });
  await once(proxy.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => proxy.close().closeAllConnections());
  // Replaced after the sign-in, so the token request is not among those counted.
  host.resolveProxy = async () => choice.replace('ours', `127.0.0.1:${Object(proxy.address()).port}`);
  await upload('a.JPG');
  expect([service.masters(), passedOn]).toEqual([mastersOf('a.JPG'), expected]);
});

it('does not count a file as sent that shrinks on the way', async () => {
  const { service, upload } = await signedIn();
  // Extends the file to 64 MiB, so that it is still being read when the master request arrives and
  // the hook cuts it to 10 bytes.
  truncateSync(pathOf('b.nef'), 2 ** 26);
  service.onStep = (step) => {
    if (step === 'master') truncateSync(pathOf('b.nef'), 10);
  };
  expect(await upload('b.nef')).toMatchObject({ uploadedCount: 0, error: 'The file has become shorter' });
});

it('looks for the catalog once more when it is gone', async () => {
  const { service, upload } = await signedIn();
  // The first 404 makes the client look up the catalog and try again; the second is final.
  service.mishaps.asset = [404, 404];
  expect(await upload('a.JPG')).toMatchObject({ error: 'Lightroom API 404: refused' });
  // The catalog changes as the first asset request arrives, so that request fails with its old id.
  // One more lookup finds `second`, and b.nef uses it without asking again: two catalog requests,
  // counting the preflight's.
  service.onStep = (step) => {
    if (step === 'asset') service.catalogId = 'second';
  };
  service.steps.length = 0;
  expect(await upload('a.JPG', 'b.nef')).toMatchObject({ success: true, uploadedCount: 2 });
  expect(service.steps.filter((step) => step === 'catalog')).toHaveLength(2);
});

it('sends a large file in chunks, each with a token that is still good', { timeout: 60_000 }, async () => {
  const { service, upload, clock } = await signedIn();
  // One byte more than a chunk holds, so the second chunk carries a single byte.
  truncateSync(pathOf('b.nef'), CHUNK_SIZE + 1);
  service.onStep = (step) => {
    // Each master request moves the clock by an hour, the whole life of a token. The second chunk
    // therefore needs a refresh, which makes two tokens with the one from the sign-in.
    if (step === 'master') clock.now += 3600_000;
  };
  expect(await upload('b.nef')).toMatchObject({ success: true });
  const [asset] = service.assets.values();
  expect(asset?.ranges).toEqual(['bytes 0-199229439/199229441', 'bytes 199229440-199229440/199229441']);
  expect(asset?.masterHash).toBe(asset?.declaredHash);
  expect(service.tokenCount).toBe(2);
});

// In the last case 2048 - 512 leaves 1536 bytes, or 1.5 KB, while a.JPG needs 1,000,000 bytes, or
// 976.6 KB.
it.each([
  [{ status: 'expired' }, 'Lightroom entitlement is not active: expired'],
  [{}, 'Lightroom entitlement is not active: unknown'],
  [{ status: 'trial', storage: { used: 9, limit: 9 } }, 'Lightroom storage is full'],
  [
    { status: 'trial', storage: { used: 512, limit: 2048 } },
    'Insufficient Lightroom storage: need 976.6 KB, available 1.5 KB',
  ],
])('sends nothing to an account with %j', async (entitlement, message) => {
  const { service, upload } = await signedIn();
  service.entitlement = entitlement;
  // The missing file adds nothing to the size needed, and comes first among the failed paths.
  expect(await upload('a.JPG', 'gone.jpg')).toMatchObject({
    failedPaths: [pathOf('gone.jpg'), pathOf('a.JPG')],
    error: `Lightroom preflight failed: ${message}`,
  });
  expect(service.assets.size).toBe(0);
});

it('asks the service nothing without a file, or while it is switched off', async () => {
  const { service, upload } = await signedIn();
  expect(await upload('cache')).toMatchObject({ success: false, error: `${pathOf('cache')}: Not a file` });
  setEnabled(false);
  expect(await upload('a.JPG')).toMatchObject({ success: false, error: 'Lightroom sync is disabled' });
  // The one request comes from the sign-in; neither upload got as far as the service.
  expect(service.steps).toEqual(['token']);
});

it('leaves in the queue what belongs to another run, or to the last start', async () => {
  const { service, upload } = await signedIn();
  // Plays what an ended process left. The first run takes over gone.jpg, which it can't read, and
  // a.JPG, but not left.jpg, which it was not given.
  setSetting('lightroomUploadQueue', JSON.stringify(['left.jpg', 'gone.jpg', 'a.JPG'].map(pathOf)));
  service.mishaps.master = ['stall'];
  const stalled = upload('gone.jpg', 'a.JPG', 'b.nef');
  await expect.poll(() => service.steps, { timeout: 10_000 }).toContain('master');
  // b.nef is now queued once for each run. This run removes its own entry, and the one for the
  // stalled run stays.
  await upload('b.nef', 'c.tif');
  expect(getPendingUploadQueue().toSorted()).toEqual(['a.JPG', 'b.nef', 'left.jpg'].map(pathOf));
  expect(getAbandonedUploads()).toEqual([pathOf('left.jpg')]);
  // Ends the stalled connection; otherwise the first upload would not settle.
  service[Symbol.dispose]();
  await stalled;
});

// A date in ISO form keeps its local time and loses its offset, whereas the written-out date is
// converted to UTC: 12:34 at +0200 becomes 10:34.
it.each([
  ['2024:05:01 12:34:56', '2024-05-01T12:34:56'],
  [' 2024-05-01T12:34:56.123+09:00', '2024-05-01T12:34:56'],
  ['1 May 2024 12:34 +0200', '2024-05-01T10:34:00'],
  ['unknown', undefined],
])('tells the capture time %s as %s', (text, told) => {
  expect(normalizeLightroomDate(text)).toBe(told);
});
