// A device that asks for much and takes nothing.
import { EventEmitter, once } from 'node:events';
import { createServer } from 'node:http';
import { connect } from 'node:net';
import { range } from 'es-toolkit';
import { beforeEach, expect, it, vi } from 'vitest';
import { openLibrary } from '../../store/index.ts';
import { withTemporaryUserData } from '../../store/testing/temporaryLibrary.ts';
import { listRemoteFiles } from '../listing/listFiles.ts';
import { connectedPhones } from '../phones.ts';
import { readRemoteWebPortSettings } from '../settings.ts';
import { withServer } from '../testing/exampleServer.ts';
import { createPace, limitConnections } from './limits.ts';

// Only `listRemoteFiles` is replaced. The rest of the module stays real, since the routes import
// other functions from it.
vi.mock('../listing/listFiles.ts', async (original) => ({ ...(await original()), listRemoteFiles: vi.fn() }));

withTemporaryUserData();
beforeEach(() => void openLibrary());
const server = withServer();

/**
 * The server cuts these connections off on purpose. Without a listener, the resulting 'error'
 * event would be thrown and fail the run.
 */
const openConnection = () => connect(readRemoteWebPortSettings().port, '127.0.0.1').on('error', () => {});
const statusOf = async (path: string) => (await server.ask(path)).status;

it('has one listing made for it at a time, and is cut off when it piles up requests', async () => {
  // 32 MiB is far more than the buffers between both ends hold. As `greedy` reads almost nothing,
  // its first answer never finishes leaving and keeps the turn.
  const list = vi.mocked(listRemoteFiles).mockResolvedValue(Buffer.alloc(32 * 2 ** 20));
  const request = 'GET /api/files HTTP/1.1\r\nHost: desk\r\n\r\n';
  const greedy = openConnection();
  greedy.write(request.repeat(50));
  await once(greedy, 'readable');
  // This request comes from the same address, but its route takes no turn, so the stuck listing
  // does not delay it.
  expect(await statusOf('/api/thumb-status')).toBe(200);
  expect(list).toHaveBeenCalledOnce();

  list.mockResolvedValue(Buffer.from('{}'));
  greedy.destroy();
  const flood = openConnection();
  // 500 requests exceed the 100 places of an address, so the server destroys the connection.
  // `resume()` throws away what arrives, since unread data would hold back the 'close' event.
  flood.write(request.repeat(500));
  await new Promise((resolve) => flood.resume().once('close', resolve));
  await expect.poll(() => statusOf('/api/files')).toBe(200);
  // One request after another, 120 are more than the 100 places. If the flood or these requests
  // did not give their places back, the loop would run out of them.
  for (const _ of range(120)) expect(await statusOf('/api/files')).toBe(200);
});

it('cannot take up all connections', async () => {
  // One address may hold 50 connections, so at least one of these 51 is closed. The promise
  // settles at the first 'close', and later calls of `resolve` do nothing.
  const connections = range(51).map(openConnection);
  await new Promise((resolve) => connections.map((each) => each.resume().once('close', resolve)));
  for (const connection of connections) connection.destroy();
  await expect.poll(() => statusOf('/api/thumb-status')).toBe(200);
});

it('is dropped when it pings and never reads the answers', async () => {
  const { socket } = await server.connect();
  const payload = Buffer.alloc(125);
  // The client stops reading, so the answers to its pings pile up on the server's side until it
  // drops the phone and the loop ends.
  socket.pause();
  while (connectedPhones().length > 0) {
    for (const _ of range(2000)) socket.ping(payload);
    await new Promise((resolve) => socket.ping(payload, true, resolve));
    // Server and client share this process. The pause gives the server a chance to read the pings
    // and to notice that its answers are stuck.
    await new Promise(setImmediate);
  }
  socket.terminate();
});

it('makes room for others when it holds the most connections', () => {
  const listening = new EventEmitter();
  limitConnections(Object.assign(createServer(), { on: listening.on.bind(listening) }));
  const connectFrom = (remoteAddress: string) => {
    const socket = Object.assign(new EventEmitter(), {
      remoteAddress,
      destroy: vi.fn(() => void socket.emit('close')),
    });
    listening.emit('connection', socket);
    return socket;
  };
  // Four addresses with 50 connections each reach both limits exactly, 50 per address and 200 in
  // all, without passing either. Each of the phone's six then pushes out the oldest of the largest
  // group, which leaves 200 - 6 = 194.
  const flood = range(200).map((index) => connectFrom(`10.0.0.${index % 4}`));
  const phone = range(6).map(() => connectFrom('10.0.0.9'));
  const isOpen = ({ destroy }: (typeof flood)[number]) => destroy.mock.calls.length === 0;
  expect([flood.filter(isOpen).length, phone.filter(isOpen).length]).toEqual([194, 6]);
});

it('waits when it asks for more than it may, and holds up nobody else', async () => {
  // At 20 a second each call costs 50 ms, and two at once give 100 ms of credit. The calls of 'a'
  // are thus paid until -50, 0 and +50 ms, so only the third waits. 'b' has its own credit.
  // Rounding to steps of 50 ms forgives small delays.
  const pace = createPace({ atOnce: 2, perSecond: 20 });
  const start = performance.now();
  const waited = async (address: string) => {
    await pace(address);
    return Math.round((performance.now() - start) / 50) > 0;
  };
  expect(await Promise.all(['a', 'a', 'a', 'b'].map(waited))).toEqual([false, false, true, false]);
});
