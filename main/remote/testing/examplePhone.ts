// For tests: a plain HTTP client and a socket, as a phone or an intruder has them.
import { once } from 'node:events';
import { type IncomingMessage, request } from 'node:http';
import { buffer } from 'node:stream/consumers';
import { gunzipSync } from 'node:zlib';
import { vi } from 'vitest';
import { WebSocket } from 'ws';
import type { DesktopMessage } from '../../../common/remote/messages.ts';

export { fileIdOf } from '../listing/stills.ts';

interface Asking {
  /** Makes it a POST. A text is sent as it is. */
  body?: unknown;
  headers?: Record<string, string>;
}

export async function askServer(origin: string, path: string, { body, headers }: Asking = {}) {
  const asking = request(origin, {
    path,
    headers,
    agent: false,
    method: body === undefined ? 'GET' : 'POST',
  });
  asking.end(typeof body === 'string' ? body : JSON.stringify(body));
  const response = await new Promise<IncomingMessage>((resolve, reject) =>
    asking.on('response', resolve).on('error', reject),
  );
  const sent = await buffer(response);
  const bytes = response.headers['content-encoding'] === 'gzip' ? gunzipSync(sent) : sent;
  const json = response.headers['content-type']?.includes('json') ? JSON.parse(bytes.toString()) : undefined;
  return { status: response.statusCode, headers: response.headers, bytes, json };
}

/** Fails with the status when the server refuses. */
export async function connectPhone(origin: string, headers: Record<string, string> = {}, path = '/ws') {
  const socket = new WebSocket(origin.replace('http', 'ws') + path, { headers });
  const messages: DesktopMessage[] = [];
  const frames: Buffer[] = [];
  socket.on('message', (data: Buffer, isBinary) =>
    isBinary ? frames.push(data) : messages.push(JSON.parse(data.toString())),
  );
  const closed = new Promise<number>((resolve) => socket.once('close', resolve));
  await once(socket, 'open');

  let seq = 0;
  /** Takes the messages up to the next one of a type, and answers them. */
  const until = (type: DesktopMessage['type']) =>
    vi.waitFor(
      () => {
        const index = messages.findIndex((message) => message.type === type);
        if (index < 0) throw new Error(`No "${type}" has come`);
        return messages.splice(0, index + 1);
      },
      { timeout: 30_000, interval: 5 },
    );
  await until('hello');
  return {
    socket,
    frames,
    closed,
    until,
    send: (message: object) => socket.send(JSON.stringify({ seq: ++seq, ...message })),
  };
}
