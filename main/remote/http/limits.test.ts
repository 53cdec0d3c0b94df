// A device that asks for much and takes nothing.
import { once } from 'node:events';
import { connect } from 'node:net';
import { range } from 'es-toolkit';
import { beforeEach, expect, it, vi } from 'vitest';
import { initCache } from '../../store/index.ts';
import { withTemporaryUserData } from '../../store/testing/temporaryLibrary.ts';
import { listRemoteFiles } from '../listing/listFiles.ts';
import { connectedPhones } from '../phones.ts';
import { readRemoteWebPortSettings } from '../settings.ts';
import { withServer } from '../testing/exampleServer.ts';

vi.mock('../listing/listFiles.ts', async (original) => ({ ...(await original()), listRemoteFiles: vi.fn() }));

withTemporaryUserData();
beforeEach(() => void initCache());
const server = withServer();

const openConnection = () => connect(readRemoteWebPortSettings().port, '127.0.0.1').on('error', () => {});
const statusOf = async (path: string) => (await server.ask(path)).status;

it('has one listing made for it at a time, and is cut off when it piles up requests', async () => {
  const list = vi.mocked(listRemoteFiles).mockResolvedValue(Buffer.alloc(32 * 2 ** 20));
  const request = 'GET /api/files HTTP/1.1\r\nHost: desk\r\n\r\n';
  const greedy = openConnection();
  greedy.write(request.repeat(50));
  await once(greedy, 'readable');
  expect(await statusOf('/api/thumb-status')).toBe(200);
  expect(list).toHaveBeenCalledOnce();

  list.mockResolvedValue(Buffer.from('{}'));
  greedy.destroy();
  const flood = openConnection();
  flood.write(request.repeat(500));
  await new Promise((resolve) => flood.resume().once('close', resolve));
  await expect.poll(() => statusOf('/api/files')).toBe(200);
  for (const _ of range(120)) expect(await statusOf('/api/files')).toBe(200);
});

it('cannot take up all connections', async () => {
  const connections = range(51).map(openConnection);
  await new Promise((resolve) => connections.map((each) => each.resume().once('close', resolve)));
  for (const connection of connections) connection.destroy();
  await expect.poll(() => statusOf('/api/thumb-status')).toBe(200);
});

it('is dropped when it pings and never reads the answers', async () => {
  const { socket } = await server.connect();
  const payload = Buffer.alloc(125);
  socket.pause();
  while (connectedPhones().length > 0) {
    for (const _ of range(2000)) socket.ping(payload);
    await new Promise((resolve) => socket.ping(payload, true, resolve));
    await new Promise(setImmediate);
  }
  socket.terminate();
});
