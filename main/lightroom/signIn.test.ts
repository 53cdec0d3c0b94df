import { hash } from 'node:crypto';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { openLibrary } from '../store/index.ts';
import { withTemporaryUserData } from '../store/testing/temporaryLibrary.ts';
import { lrFetch } from './api.ts';
import { disconnect, handleOAuthUrl, startOAuth } from './signIn.ts';
import { exampleAccount } from './testing/exampleAccount.ts';
import { ensureValidToken, isConnected } from './tokens.ts';

withTemporaryUserData();
beforeEach(() => void openLibrary());

it('signs in through the scheme of the key, with a verifier that fits the challenge', async () => {
  using account = await exampleAccount();
  await account.signIn();
  const scheme = `adobe+${hash('sha1', 'my-key')}`;
  expect(account.seen.schemes).toEqual([scheme]);
  expect(new URL(account.seen.addresses[0] ?? '').searchParams.get('redirect_uri')).toBe(
    `${scheme}://adobeid/my-key`,
  );
  expect(await lrFetch(account.host, '/v2/catalog')).toEqual({ id: 'first' });
});

it.each([
  ['/my-key', '/other', 'OAuth callback client_id does not match configured API Key'],
  ['/my-key', '/%E0', 'OAuth callback client_id does not match configured API Key'],
  ['code=the-code', 'error=denied', /^denied$/],
  ['code=the-code', 'error=denied&error_description=By+the+user', 'denied: By the user'],
  ['code=the-code', '', 'Missing authorization code in callback'],
  ['the-code', 'a-guess', 'HTTP 400: refused'],
])('refuses a callback in which %s is %s', async (part, wrong, message) => {
  using account = await exampleAccount();
  await expect(account.signIn((address) => address.replace(part, wrong))).rejects.toThrow(message);
  expect(await isConnected(account.host)).toBe(false);
});

it('goes on waiting when another page calls the scheme', async () => {
  using account = await exampleAccount();
  const signedIn = account.signIn((address) => {
    handleOAuthUrl(address.replace('state=', 'state=x').replace('code=', 'error=Call+this+number&'));
    return address;
  });
  await signedIn;
  expect(await isConnected(account.host)).toBe(true);
});

it('answers every sign-in that gets no callback', async () => {
  using account = await exampleAccount();
  const { host } = account;
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const answer = (signIn: Promise<void>) => signIn.catch(String);

  const answers = [answer(startOAuth(host)), answer(startOAuth(host))];
  await disconnect(host);
  answers.push(answer(startOAuth({ ...host, openInBrowser: () => Promise.reject(new Error('No browser')) })));
  await answers.at(-1);
  answers.push(answer(startOAuth(host)));
  handleOAuthUrl('no address');
  await vi.advanceTimersByTimeAsync(300_000);
  expect(await Promise.all(answers)).toEqual([
    'Error: OAuth sign-in was started again',
    'Error: OAuth sign-in was cancelled',
    'Error: No browser',
    'Error: OAuth timeout',
  ]);
});

it('opens no browser when the callback could not come back', async () => {
  using account = await exampleAccount();
  await expect(startOAuth({ ...account.host, claimScheme: () => false })).rejects.toThrow('does not let');
  expect(account.seen.addresses).toEqual([]);
});

it('refreshes in the last minute, once for all callers, and survives a refusal', async () => {
  using account = await exampleAccount();
  const { host, clock, service } = account;
  await account.signIn();
  clock.now += (3600 - 61) * 1000;
  expect(await ensureValidToken(host)).toBe('secret-access-1');
  clock.now += 2000;
  expect(await Promise.all([ensureValidToken(host), ensureValidToken(host)])).toEqual([
    'secret-access-2',
    'secret-access-2',
  ]);

  clock.now += 7200_000;
  service.mishaps.token = [401];
  await expect(ensureValidToken(host)).rejects.toThrow('HTTP 401: refused');
  expect(await isConnected(host)).toBe(true);
  expect(await ensureValidToken(host)).toBe('secret-access-3');
});

it('stays disconnected when a refresh was under way', async () => {
  using account = await exampleAccount();
  await account.signIn();
  account.clock.now += 7200_000;
  account.service.onStep = () => void disconnect(account.host);
  await expect(ensureValidToken(account.host)).rejects.toThrow('Not connected to Lightroom');
  expect(await isConnected(account.host)).toBe(false);
});

it.each([
  [[503, 'cut'], [500, 1000], /first/],
  [[503, 503, 503], [500, 1000], /^LightroomApiError: Lightroom API 503: refused$/],
  [['cut', 'cut', 'cut'], [500, 1000], /Lightroom cannot be reached/],
  [[401], [], /Lightroom API 401: refused/],
] as const)('after %j waits %j ms', async (mishaps, waits, answer) => {
  using account = await exampleAccount();
  await account.signIn();
  account.service.mishaps.catalog = [...mishaps];
  expect(await lrFetch(account.host, '/v2/catalog').then(JSON.stringify, String)).toMatch(answer);
  expect(account.seen.waits).toEqual(waits);
});
