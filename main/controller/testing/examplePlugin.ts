import { once } from 'node:events';
import { readFile } from 'node:fs/promises';
import path from 'node:path';
import { type ClientOptions, WebSocket } from 'ws';

/** Finds the bridge as a console's plug-in does. */
export async function connectPlugin(userData: string, options?: ClientOptions) {
  const port = await readFile(path.join(userData, 'loupedeck-port.txt'), 'utf8');
  const socket = new WebSocket(`ws://127.0.0.1:${port}`, options);
  const received: Record<string, unknown>[] = [];
  socket.on('message', (data) => received.push(JSON.parse(data.toString())));
  await once(socket, 'open');
  return {
    socket,
    received,
    send: (message: object) => socket.send(JSON.stringify(message)),
    /** Resolves when the bridge has handled all that was sent, and all that it has sent is here. */
    async settled() {
      socket.ping();
      await once(socket, 'pong');
    },
    [Symbol.dispose]: () => socket.terminate(),
  };
}
