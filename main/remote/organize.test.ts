/*
 * Runs organizing through the server's own address while a phone is connected, and checks both the
 * answer and the messages that the phone receives. One test lacks settings, the other has a photo
 * to file.
 */
import { expect, it } from 'vitest';
import { configure, put, withLibraryDisk } from '../organize/testing/exampleFolders.ts';
import { withServer } from './testing/exampleServer.ts';

withLibraryDisk();
const server = withServer();

const organize = () => server.ask('/api/organize/run', { body: '' });

it('tells the phones why nothing can be organized', async () => {
  const phone = await server.connect();
  const error = 'Organize settings are not configured';
  expect(await organize()).toMatchObject({ status: 500, json: { ok: false, error } });
  expect(await phone.until('organize-error')).toEqual([
    { type: 'organize-begin' },
    { type: 'organize-error', error },
  ]);
});

it('runs once for two requests, and lists the new photos afterwards', async () => {
  put({ 'drive/inbox/a.jpg': 'a photo', 'drive/filed/.keep': '' });
  configure();
  const phone = await server.connect();
  // Neither request waits for the other, so the second arrives during the first one's run.
  const [first, second] = await Promise.all([organize(), organize()]);
  expect(first.json).toMatchObject({ ok: true, previewCount: 1, failedCount: 0, thumbnailQueued: 1 });
  expect(second.json).toEqual(first.json);
  // Only a begin and a complete: a second run would have announced itself too.
  expect(await phone.until('organize-complete')).toHaveLength(2);
  expect((await server.ask('/api/files')).json.files).toMatchObject([{ name: 'a.jpg' }]);
});
