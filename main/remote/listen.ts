import { once } from 'node:events';
import type { Server } from 'node:http';
import { range } from 'es-toolkit';
import { hasErrorCode } from '../../common/base/errors.ts';
import { REMOTE_WEB_PORTS } from '../../common/remote/remoteWeb.ts';
import { readRemoteWebPortSettings, saveRemoteWebPortSettings } from './settings.ts';

const FURTHER_PORTS = 30;
const ANY_FREE_PORT = 0;

/** Answers the port. One that was found automatically is stored, so that a phone's bookmark keeps working. */
export async function listenRemoteServerWithSettings(server: Server): Promise<number> {
  const { mode, port: wanted } = readRemoteWebPortSettings();
  if (mode === 'manual') return listenRemoteServer(server, wanted);
  const port = await listenOnFreePort(server, wanted);
  saveRemoteWebPortSettings({ mode, port });
  return port;
}

async function listenOnFreePort(server: Server, first: number): Promise<number> {
  for (const port of range(first, Math.min(first + FURTHER_PORTS, REMOTE_WEB_PORTS.max) + 1)) {
    try {
      return await listenRemoteServer(server, port);
    } catch (error) {
      // Windows refuses the ports that it holds back for virtual machines. They differ after each start.
      if (!hasErrorCode(error, 'EADDRINUSE', 'EACCES')) throw error;
    }
  }
  return listenRemoteServer(server, ANY_FREE_PORT);
}

async function listenRemoteServer(server: Server, port: number): Promise<number> {
  await once(server.listen(port, '0.0.0.0'), 'listening');
  const address = server.address();
  return address && typeof address === 'object' ? address.port : port;
}
