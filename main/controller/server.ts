// The WebSocket that the plug-in connects to. It finds the port in a file.
import { once } from 'node:events';
import { mkdir, writeFile } from 'node:fs/promises';
import { createServer, type IncomingMessage, type Server } from 'node:http';
import path from 'node:path';
import type { Duplex } from 'node:stream';
import { messageOf } from '../../common/base/errors.ts';
import { userDataFolder } from '../userDataFolder.ts';
import { handleInbound } from './inbound.ts';
import { dropPlugins, welcomePlugin } from './plugins.ts';

const LOOPBACK = '127.0.0.1';
const PORT_FILE = 'loupedeck-port.txt';
const MAX_MESSAGE_BYTES = 4096;
const UPGRADE_REQUIRED = 426;

let server: Server | undefined;

/** Null while the bridge doesn't run. */
export function actualPort(): number | null {
  const address = server?.address();
  return address && typeof address === 'object' ? address.port : null;
}

/** Never fails: the application goes on without the bridge. */
export async function startLoupedeckBridge(): Promise<void> {
  if (server) return;
  server = createServer((_request, response) => response.writeHead(UPGRADE_REQUIRED).end());
  server.on('upgrade', (request, connection, head) => void admit(request, connection, head));
  try {
    await once(server.listen(0, LOOPBACK), 'listening');
  } catch (error) {
    server = undefined;
    return console.error('[loupedeck] failed to start bridge:', error);
  }
  await writePortFile();
  console.log(`[loupedeck] bridge listening on ${LOOPBACK}:${actualPort()}`);
}

export async function stopLoupedeckBridge(): Promise<void> {
  const stopping = server;
  if (!stopping) return;
  server = undefined;
  dropPlugins();
  const closed = once(stopping.close(), 'close');
  stopping.closeAllConnections();
  await closed;
}

async function writePortFile(): Promise<void> {
  try {
    await mkdir(userDataFolder(), { recursive: true });
    await writeFile(path.join(userDataFolder(), PORT_FILE), String(actualPort()));
  } catch (error) {
    console.error('[loupedeck] failed to write port file:', error);
  }
}

async function admit(request: IncomingMessage, connection: Duplex, head: Buffer): Promise<void> {
  connection.on('error', () => connection.destroy());
  // Any web page in the user's browser can find the port. Browsers always name its origin; plug-ins name none.
  if ('origin' in request.headers || 'sec-websocket-origin' in request.headers)
    return void connection.end('HTTP/1.1 403 Forbidden\r\n\r\n', () => connection.destroy());

  // Loaded with the first plug-in, so that a start without a console doesn't pay for it.
  const { WebSocketServer } = await import('ws');
  if (!server) return void connection.destroy();
  const endpoint = new WebSocketServer({
    noServer: true,
    clientTracking: false,
    maxPayload: MAX_MESSAGE_BYTES,
  });
  endpoint.handleUpgrade(request, connection, head, (client) => {
    client.on('error', (error) => console.warn('[loupedeck] a plug-in was dropped:', messageOf(error)));
    client.on('message', (data) => handleInbound(data.toString()));
    welcomePlugin(client);
  });
}
