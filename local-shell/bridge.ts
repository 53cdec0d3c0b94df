// The pages' connections to the main process: a WebSocket for each, which keeps the order in both directions.
import { randomUUID } from 'node:crypto';
import { type WebSocket, WebSocketServer } from 'ws';
import { createCodec } from './codec.ts';
import { loopbackOrigin, onBridgeConnection, serve, toOwnAddress } from './loopback.ts';
import type { FromPage, ToPage } from './page/messages.ts';

const { createWriter, createReader } = createCodec();
const server = new WebSocketServer({ noServer: true, perMessageDeflate: false, maxPayload: 2 ** 31 - 1 });
const bridges = new Map<string, (socket: WebSocket, pageAddress: string) => void>();

serve('bridge', (_request, response) => response.writeHead(404).end());
onBridgeConnection((request, socket, head) => {
  const [key = '', pageAddress = ''] = request.url?.slice(1).split('?') ?? [];
  const connect = bridges.get(key);
  const address = decodeURIComponent(pageAddress);
  if (!connect || new URL(address).origin !== request.headers.origin) return void socket.destroy();
  server.handleUpgrade(request, socket, head, (connection) => connect(connection, toOwnAddress(address)));
});

export interface Bridge {
  /** Where the page connects. Nobody else knows it. */
  readonly address: string;
  /** Waits for a page that is about to connect; without any page the message is lost, as in Electron. */
  send(message: ToPage): void;
  /** Another page has replaced the last one. */
  pageChanged(willConnect: boolean): void;
  close(): void;
}

/** `receive` gets the page's messages with the address of the page that sent them. */
export function createBridge(receive: (message: FromPage, pageAddress: string) => void): Bridge {
  const key = randomUUID();
  let socket: WebSocket | undefined;
  let unsent: Uint8Array[] = [];
  /** A page may connect before the browser has announced it. */
  let page: 'settled' | 'about to connect' | 'connected early' = 'settled';

  bridges.set(key, (connection, pageAddress) => {
    page = page === 'about to connect' ? 'settled' : 'connected early';
    socket = connection;
    const read = createReader(
      (message) => socket === connection && receive(message as FromPage, pageAddress),
    );
    connection.on('message', (piece: Buffer<ArrayBuffer>) => read(piece));
    connection.on('close', () => {
      if (socket === connection) socket = undefined;
    });
    connection.on('error', () => {});
    for (const piece of unsent) connection.send(piece);
    unsent = [];
  });

  return {
    address: `${loopbackOrigin('bridge').replace('http', 'ws')}/${key}`,
    send: createWriter((piece) => {
      if (socket) socket.send(piece);
      else if (page === 'about to connect') unsent.push(piece);
    }),
    pageChanged(willConnect) {
      if (page !== 'connected early') {
        socket?.terminate();
        socket = undefined;
        unsent = [];
      }
      page = page !== 'connected early' && willConnect ? 'about to connect' : 'settled';
    },
    close() {
      bridges.delete(key);
      socket?.terminate();
    },
  };
}
