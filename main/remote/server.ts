// The life of the one server. Starts and stops take turns, in the order in which they were asked for.
import { createServer, type Server } from 'node:http';
import { getRequestListener } from '@hono/node-server';
import { Mutex } from 'es-toolkit';
import { withLock } from '../../common/base/withLock.ts';
import type { RemoteWebStatus } from '../../common/remote/remoteWeb.ts';
import { getCurrentTroubleMessages } from '../i18n/index.ts';
import { forgetSessions, readRemoteAuthSettings } from './access/authSettings.ts';
import { storePhoneEdits } from './editing/commits.ts';
import { changedFiles } from './editing/jobs.ts';
import { forgetEditSessions } from './editing/sessions.ts';
import { allowRemoteEditWorker, closeRemoteEditWorker, type OpenWorkerWindow } from './editing/worker.ts';
import { followFile } from './followFiles.ts';
import { limitConnections, limitRequests } from './http/limits.ts';
import { createRoutes } from './http/routes.ts';
import { listenRemoteServerWithSettings } from './listen.ts';
import { closeCatalog, openCatalog } from './listing/catalog.ts';
import { prewarmRemoteThumbnails } from './listing/listFiles.ts';
import { clearQueuedRemoteThumbnails } from './pictures/thumbnails.ts';
import { attachUpgradeHandler, disconnectAllPhones } from './socket.ts';
import { getRemoteWebStatus, setBoundPort } from './status.ts';

/** How long a request may take to arrive. */
const REQUEST_LIMIT_MS = 30_000;
/** A phone sends its filter in the address. */
const MAX_HEADER_BYTES = 128 * 1024;

/** What the server needs of the desktop shell. */
export interface RemoteHost {
  appName: string;
  openWorkerWindow: OpenWorkerWindow;
}

const turns = new Mutex();
let running: Server | undefined;

export function startRemoteWebServer({ appName, openWorkerWindow }: RemoteHost): Promise<RemoteWebStatus> {
  return withLock(turns, async () => {
    if (running) return getRemoteWebStatus();
    if (!readRemoteAuthSettings().isReadable)
      throw new Error(getCurrentTroubleMessages().remotePasswordUnreadable);

    const server = createRemoteServer(appName);
    setBoundPort(await listenRemoteServerWithSettings(server));
    running = server;
    server.on('error', (error) => console.error('[remote-web] server failed:', error));
    allowRemoteEditWorker(openWorkerWindow);
    openCatalog(followFile);
    void prewarmRemoteThumbnails();

    const status = await getRemoteWebStatus();
    console.log(`[remote-web] listening on ${status.url}`);
    return status;
  });
}

/**
 * Whatever phones have edited is stored first. The limit is for what the hidden editor alone can do, such as an auto tone
 * and the pictures of the edit.
 */
export function stopRemoteWebServer(savingLimitMs?: number): Promise<void> {
  return withLock(turns, async () => {
    if (!running) return;
    running.close();
    running.closeAllConnections();
    running = undefined;
    await disconnectAllPhones();
    setBoundPort(null);
    forgetSessions();
    clearQueuedRemoteThumbnails();

    for (const filePath of changedFiles()) storePhoneEdits(filePath, 'stop');
    await closeRemoteEditWorker(savingLimitMs);
    forgetEditSessions();
    await closeCatalog();
  });
}

function createRemoteServer(appName: string): Server {
  // Our own schemes answer with the runtime's `Response`, which must not be replaced.
  const answer = getRequestListener(createRoutes().fetch, { overrideGlobalObjects: false });
  const server = createServer(
    { requestTimeout: REQUEST_LIMIT_MS, maxHeaderSize: MAX_HEADER_BYTES },
    limitRequests(answer),
  );
  limitConnections(server);
  attachUpgradeHandler(server, appName);
  return server;
}
