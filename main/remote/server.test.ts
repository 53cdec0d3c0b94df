/*
 * Runs the real server against a temporary library and asks it over HTTP and the WebSocket, as
 * phones and other web pages would. Before each test the library is opened with one still and one
 * clip. Most tests then send requests through the shared server helper and compare the answers
 * with the store, with what windows were pushed, or with what a connected phone received. Others
 * set a password, take the port, or stop and start the server, and so depend on the order of their
 * steps.
 */
import { once } from 'node:events';
import { connect, createServer, Server } from 'node:net';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { normalizeCustomTagSettings } from '../../common/library/customTags.ts';
import type { RemoteAnswers } from '../../common/remote/routes.ts';
import { setSleepBlocker } from '../stayAwake.ts';
import {
  deletePersistedFiles,
  getColorLabel,
  getCustomTagAssignmentsForFile,
  getRating,
  getSetting,
  openLibrary,
  setCustomTagSettings,
  setRating,
  setSetting,
  upsertPersistedFiles,
} from '../store/index.ts';
import { listed } from '../store/testing/exampleRecords.ts';
import { withTemporaryUserData } from '../store/testing/temporaryLibrary.ts';
import { isPrivateLanAddress, refusalOf } from './access/admission.ts';
import { REMOTE_AUTH_SETTINGS_KEY, saveRemoteAuthSettings } from './access/authSettings.ts';
import { logIn } from './access/login.ts';
import { connectedPhones } from './phones.ts';
import { stopRemoteWebServer } from './server.ts';
import { readRemoteWebPortSettings, saveRemoteWebPortSettings } from './settings.ts';
import { dropPhonesNoLongerAdmitted } from './socket.ts';
import { getRemoteWebStatus } from './status.ts';
import { fileIdOf } from './testing/examplePhone.ts';
import { withServer } from './testing/exampleServer.ts';

const [STILL, CLIP] = ['/photos/a.nef', '/photos/b.mov'];
const id = fileIdOf(STILL);

withTemporaryUserData();
beforeEach(() => {
  openLibrary();
  upsertPersistedFiles([listed(STILL), listed(CLIP, { mediaType: 'movie' })]);
});
const server = withServer();

const protect = (password = 'sesame') => saveRemoteAuthSettings({ enabled: true, mode: 'always', password });
const logInWith = (password?: string) => server.ask('/api/auth/login', { body: { password } });
/**
 * Keeps the name and value of the session cookie and drops its attributes. The broken escape in
 * front checks that another cookie that can't be decoded doesn't spoil the login.
 */
const cookieFor = async (password: string) => ({
  cookie: `other=%zz; ${(await logInWith(password)).headers['set-cookie']?.[0]?.split(';')[0]}`,
});

it('answers each path as its route says, and no path leads to a file outside the library', async () => {
  const answers: [path: string, status: number, error?: string][] = [
    ['/', 302],
    ['/manifest.webmanifest', 200],
    ['/api/app-icon.png', 200],
    ['/api/thumb-status', 200],
    [`/api/edit/${id}`, 200],
    [`/api/preview/${id}`, 404, 'Preview not found'],
    [`/api/thumbnail/${id}/more`, 404, 'Not found'],
    [`/api/thumbnail/${fileIdOf('/etc/passwd')}`, 404, 'File not found'],
    [`/api/thumbnail/${fileIdOf(CLIP)}`, 404, 'File not found'],
    ['/api/preview/..%2F..%2Fetc%2Fpasswd', 404, 'File not found'],
    ['/api/file-meta/__proto__', 404, 'File not found'],
    ['/api/file-meta/%zz', 404, 'File not found'],
    ['/kivoma/../../package.json', 404, 'Not found'],
  ];
  // The path is part of both sides, so that a failure names the request. Errors must carry
  // no-store as well as successes.
  for (const [path, status, error] of answers) {
    const answer = await server.ask(path);
    expect([path, answer.status, answer.json?.error, answer.headers['cache-control']]).toEqual([
      path,
      status,
      error,
      'no-store',
    ]);
  }
  // The same id answered 200 above. Once the file has left the library, its id leads nowhere.
  deletePersistedFiles([STILL]);
  expect((await server.ask(`/api/edit/${id}`)).status).toBe(404);
});

/**
 * Typed by the keys of RemoteAnswers, so a new route doesn't compile here until someone decides
 * whether it needs a login.
 */
const NEEDS_LOGIN: Record<keyof RemoteAnswers, boolean> = {
  '/api/status': false,
  '/api/auth/status': false,
  '/api/files': true,
  '/api/filter-options': true,
  '/api/thumbnail-meta/': true,
  '/api/file-meta/': true,
  '/api/edit/': true,
};

it.each(Object.entries(NEEDS_LOGIN))('answers %s to those who may ask', async (path, needsLogin) => {
  // A path that ends in a slash expects a file id after it.
  const ask = () => server.ask(path.endsWith('/') ? path + id : path);
  expect((await ask()).status).toBe(200);
  await protect();
  expect((await ask()).status).toBe(needsLogin ? 401 : 200);
});

it('reads ratings loosely, and refuses what is none', async () => {
  // Ids that are repeated, unknown or no strings are skipped, and 5.4 is rounded to 5. The files
  // are checked before the rating, so a rating of 9 without a list of files reports the files. The
  // __proto__ body is written as text because in an object literal that key would set the
  // prototype and never be sent.
  const answers: [body: unknown, status: number, ratingOrError: unknown][] = [
    [{ fileIds: [id, id, 7, 'unknown'], rating: 5.4 }, 200, 5],
    [{ fileIds: [id], rating: null }, 200, 0],
    [{ fileIds: [id], rating: '3' }, 200, 3],
    [{ fileIds: [id], rating: 6 }, 400, 'Invalid rating'],
    [{ fileIds: [id], rating: { valueOf: 1, toString: 1 } }, 400, 'Invalid rating'],
    [{ fileIds: [id] }, 400, 'Invalid rating'],
    [{ fileIds: id, rating: 9 }, 400, 'No files selected'],
    [`{"__proto__":{"fileIds":["${id}"],"rating":1}}`, 400, 'No files selected'],
    ['', 400, 'No files selected'],
    ['{', 500, expect.stringContaining('JSON')],
    [{ fileIds: [id], rating: 1, more: 'x'.repeat(140_000) }, 500, 'Request body too large'],
  ];
  for (const [body, status, outcome] of answers) {
    const answer = await server.ask('/api/rating/set', { body });
    expect([answer.status, answer.json.rating ?? answer.json.error]).toEqual([status, outcome]);
  }
  // The last accepted rating was 3, so none of the refused requests after it, not even the
  // oversized one with a 1, has changed the file.
  expect(getRating(STILL)).toBe(3);
});

it('tells windows and phones of labels and tags', async () => {
  setCustomTagSettings(normalizeCustomTagSettings({ tags: [{ id: 'sea', code: 'SEA' }] }));
  const phone = await server.connect();
  await server.ask('/api/color-label/set', { body: { fileIds: [id], colorId: 2 } });
  // Only 'sea' is a known tag. The repeated one, the unknown one and the number must drop out of
  // what is stored and told.
  await server.ask('/api/custom-tags/set', { body: { fileIds: [id], tagIds: ['sea', 'sea', 'gone', 4] } });

  expect(await phone.until('custom-tags-updated')).toEqual([
    { type: 'color-label-updated', fileIds: [id], colorId: 2 },
    { type: 'custom-tags-updated', fileIds: [id], tagIds: ['sea'] },
  ]);
  // Windows learn of files by path, phones by id. Setting tags reaches windows as two steps, a
  // clear and then an add, while phones get the final list once.
  expect(server.pushed.map(([, payload]) => payload)).toEqual([
    { filePaths: [STILL], colorId: 2 },
    { filePaths: [STILL], action: 'clear', tagIds: [] },
    { filePaths: [STILL], action: 'add', tagIds: ['sea'] },
  ]);
  expect([getColorLabel(STILL), getCustomTagAssignmentsForFile(STILL)]).toEqual([2, ['sea']]);
});

it('keeps out other web pages, and domains that point here, on routes and on the socket', async () => {
  // Another port on the same machine is another origin. The last entry has a matching host and
  // origin, which isn't enough when the name itself is foreign.
  const strangers: Record<string, string>[] = [
    { origin: 'http://evil.example' },
    { origin: 'http://127.0.0.1:1' },
    { origin: 'null' },
    { host: 'evil.example' },
    { host: 'desk.local.evil.example', origin: 'http://desk.local.evil.example' },
  ];
  for (const headers of strangers) {
    expect((await server.ask('/api/organize/run', { body: '', headers })).status).toBe(403);
    await expect(server.connect(headers)).rejects.toThrow('403');
  }
  for (const host of ['desk.local:3200', 'desk', 'localhost:1', '[fe80::1]:3200', '100.64.0.7'])
    expect(
      (await server.ask('/api/thumb-status', { headers: { host, origin: `http://${host}` } })).status,
    ).toBe(200);

  // In this mode the password depends on where a visitor comes from: the plain request stays open,
  // and one under an outside host name needs a login.
  await saveRemoteAuthSettings({ enabled: true, mode: 'outside', password: 'sesame' });
  expect((await server.ask('/api/thumb-status')).status).toBe(200);
  expect((await server.ask('/api/thumb-status', { headers: { host: 'home.example' } })).status).toBe(401);
  // A private host doesn't make up for a public address, and a made-up token is no session.
  expect(refusalOf({ address: '203.0.113.7', host: '10.0.0.2', origin: undefined, token: 'guess' })).toBe(
    401,
  );
});

it('reads nothing that would hold it up, though anybody can send it', async () => {
  await protect();
  const long = 'a'.repeat(400);
  const filter = encodeURIComponent('é'.repeat(400));
  // Each overlong or chunked request must be turned down with 400. The long filter in the query is
  // allowed, since phones send their filter in the address.
  const requests: [path: string, headers: Record<string, string>, status: number][] = [
    ['/api/status', { host: `xn--${long}` }, 400],
    ['/api/status', { origin: `http://xn--${long}` }, 400],
    [`http://xn--${long}/`, {}, 400],
    ['/%ff'.repeat(400), {}, 400],
    ['/api/status', { 'transfer-encoding': 'chunked' }, 400],
    [`/api/status?filters=${filter}`, {}, 200],
  ];
  for (const [path, headers, status] of requests) {
    expect([path, (await server.ask(path, { headers })).status]).toEqual([path, status]);
  }
  // The socket checks this before the login, so the answer is 400 and not the 401 that a phone
  // without a session gets.
  await expect(server.connect({ host: `xn--${long}` })).rejects.toThrow('400');
});

it('lets windows learn of many marks bit by bit, and never of an older one', async () => {
  const files = Array.from({ length: 150 }, (_, index) => `/photos/${index}.nef`);
  upsertPersistedFiles(files.map((filePath) => listed(filePath)));
  // Changes one rating while the first batch is being told. The spy acts once, so the push inside
  // it and all later ones reach the real array.
  vi.spyOn(server.pushed, 'push').mockImplementationOnce((told) => {
    setRating('/photos/149.nef', 5);
    return server.pushed.push(told);
  });
  await server.ask('/api/rating/set', { body: { fileIds: files.map(fileIdOf), rating: 3 } });
  const told = server.pushed.map(([, payload]) => Object(payload));
  // The 150 files go out as 100 and then 50. File 149 has a newer rating by then, so it leaves the
  // second batch, which shrinks to 49, and is told alone with 5.
  expect(told.map(({ filePaths, rating }) => [filePaths.length, rating])).toEqual([
    [100, 3],
    [49, 3],
    [1, 5],
  ]);
});

it('keeps the computer awake while a phone is connected', async () => {
  const release = vi.fn();
  const blockSleep = vi.fn(() => release);
  setSleepBlocker(blockSleep);
  const phones = [await server.connect(), await server.connect()];
  phones[0]?.socket.close();
  await expect.poll(() => connectedPhones().length).toBe(1);
  // Two phones share one block, and it outlasts the first that leaves. Only the last one to go
  // releases it.
  expect([blockSleep.mock.calls.length, release.mock.calls.length]).toEqual([1, 0]);
  phones[1]?.socket.close();
  await expect.poll(() => release.mock.calls.length).toBe(1);
});

it('knows the private addresses', () => {
  const inside = ['172.16.0.1', '172.31.255.255', '::ffff:10.0.0.5', '192.168.1.20', '::1', 'FD00::1'];
  // These sit just past the edges: 172.16 to 172.31 is private, its neighbours aren't, and '::12'
  // only begins like '::1'. A mapped IPv4 address is judged by its IPv4 part.
  const outside = ['', '172.15.0.1', '172.32.0.1', '100.64.0.7', '::ffff:203.0.113.7', '2001:db8::1', '::12'];
  expect([...inside, ...outside].filter(isPrivateLanAddress)).toEqual(inside);
});

it('lets a session in until the password changes or the server stops', async () => {
  // Connected while no password was set, so it has no session and must be dropped once the rules
  // are applied again.
  const early = await server.connect();
  await protect();
  dropPhonesNoLongerAdmitted();
  await early.closed;
  expect(getSetting(REMOTE_AUTH_SETTINGS_KEY)).toMatch(
    /^{"enabled":true,"mode":"always","passwordHash":"[0-9a-f]{64}"}$/,
  );
  // No such route exists, which makes it a probe for admission alone: 401 means kept out, 404
  // means let in.
  expect((await server.ask('/api/nothing')).json).toMatchObject({ authRequired: true });
  await expect(server.connect()).rejects.toThrow('401');
  // The socket path must match exactly, and it is checked before the login, hence 404 rather than
  // 401.
  await expect(server.connect({}, '/ws/')).rejects.toThrow('404');
  expect([(await logInWith('wrong')).status, (await logInWith()).status]).toEqual([401, 401]);

  const statusWith = async (headers: Record<string, string>) =>
    (await server.ask('/api/nothing', { headers })).status;
  const first = await cookieFor('sesame');
  await server.connect(first);
  // Wrapped in Object to get past the type check. None of these values may replace what is stored,
  // so the password stays in force and the first session goes on.
  const unusable = Object({ enabled: 'no', mode: 'odd', password: '', clearPassword: 1 });
  expect(await saveRemoteAuthSettings(unusable)).toMatchObject({ effective: true, mode: 'always' });
  expect(await statusWith(first)).toBe(404);
  await protect('another');
  expect(await statusWith(first)).toBe(401);

  // Sessions end with the server, so this cookie fails after the restart although the password is
  // unchanged.
  const second = await cookieFor('another');
  await stopRemoteWebServer();
  await server.start();
  expect(await statusWith(second)).toBe(401);
  // Clearing wins over a new password in the same call.
  expect(await saveRemoteAuthSettings({ password: 'new', clearPassword: true })).toMatchObject({
    effective: false,
  });
});

it('makes an address wait after five wrong passwords, also when it tries them all at once', async () => {
  await protect();
  // Only setTimeout is faked, so that the delay can be stepped through while everything else runs
  // at its own pace.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const attempts = ['1', '2', '3', '4', '5', 'sesame'].map((password) => logIn('10.0.0.9', password));
  const onAnswer = vi.fn();
  void attempts.at(-1)?.then(onAnswer);
  // Once the fifth wrong attempt is answered, the sixth must still be waiting although its
  // password is right. Another address gets in meanwhile, so the wait belongs to the address.
  await attempts.at(-2);
  expect(await logIn('10.0.0.8', 'sesame')).toMatch(/^[0-9a-f]{64}$/);
  expect([onAnswer.mock.calls, vi.getTimerCount() > 0]).toEqual([[], true]);
  await vi.advanceTimersByTimeAsync(1000);
  expect(await attempts.at(-1)).not.toBeNull();
});

it('stays shut under a password record that it cannot read', async () => {
  for (const record of ['{"enabled":tr', '{"enabled":true,"passwordHash":"abc"}']) {
    setSetting(REMOTE_AUTH_SETTINGS_KEY, record);
    // The refused start below leaves no server for the second record. The request then fails to
    // connect, which counts as shut too.
    expect((await server.ask('/api/files').catch(() => ({ status: 403 }))).status).toBe(403);
    await stopRemoteWebServer();
    await expect(server.start()).rejects.toThrow('password');
  }
});

it('takes the next port when the stored one is busy, unless that was chosen by hand', async () => {
  const { port } = readRemoteWebPortSettings();
  await stopRemoteWebServer();
  const other = createServer().listen(port, '0.0.0.0');
  onTestFinished(() => void other.close());
  await once(other, 'listening');

  // Without a port, the stored one is kept, so the server meets the busy port again and must fail
  // instead of moving on.
  saveRemoteWebPortSettings({ mode: 'manual' });
  await expect(server.start()).rejects.toThrow('EADDRINUSE');
  expect(await getRemoteWebStatus()).toMatchObject({ running: false, port: null, url: null });
  saveRemoteWebPortSettings({ mode: 'auto' });
  // Starts take turns, so the second finds the server running and returns its status instead of
  // listening twice.
  await Promise.all([server.start(), server.start()]);
  expect(readRemoteWebPortSettings().port).toBeGreaterThan(port);
  expect((await server.ask('/api/status')).json.port).toBe(readRemoteWebPortSettings().port);
});

it('takes the next port when Windows holds the stored one back', async () => {
  const { port } = readRemoteWebPortSettings();
  await stopRemoteWebServer();
  vi.spyOn(Server.prototype, 'listen').mockImplementationOnce(function (this: Server) {
    const refusal = Object.assign(new Error('listen EACCES: permission denied'), { code: 'EACCES' });
    // The error comes after listen has returned, as a real one would.
    queueMicrotask(() => this.emit('error', refusal));
    return this;
  });
  await server.start();
  expect(readRemoteWebPortSettings().port).toBeGreaterThan(port);
});

it('drops a phone that sends too much, and stops although a request never ends', async () => {
  const phone = await server.connect();
  // One byte more than 1 MB, far above the 65,536 bytes that the socket takes in a message.
  phone.socket.send('x'.repeat(2 ** 20 + 1));
  await phone.closed;
  expect((await getRemoteWebStatus()).clientCount).toBe(0);

  // Announces 99 bytes and never sends them. The reply to Expect shows that the server has taken
  // up the request before it is stopped.
  const endless = connect(readRemoteWebPortSettings().port, '127.0.0.1').on('error', () => {});
  endless.write(
    'POST /api/rating/set HTTP/1.1\r\nHost: desk\r\nExpect: 100-continue\r\nContent-Length: 99\r\n\r\n',
  );
  await once(endless, 'data');
  await Promise.all([
    stopRemoteWebServer(),
    new Promise((resolve) => endless.resume().once('close', resolve)),
  ]);
});
