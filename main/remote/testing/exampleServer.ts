// For tests: the real server on a library of their own, with a main window and a stand-in for the hidden editor.
import { randomInt } from 'node:crypto';
import { afterEach, beforeEach, vi } from 'vitest';
import { addPage, type Page, removePage } from '../../../bridge/main/index.ts';
import type { RemoteWebControl } from '../../../common/remote/remoteWeb.ts';
import { type OpenWorkerWindow, workerIsIdle } from '../editing/worker.ts';
import { remoteThumbStatus } from '../pictures/thumbnails.ts';
import { startRemoteWebServer, stopRemoteWebServer } from '../server.ts';
import { saveRemoteWebPortSettings } from '../settings.ts';
import { askServer, connectPhone } from './examplePhone.ts';

/** To be called after whatever opens the library. */
export function withServer() {
  const server = {
    origin: '',
    /** By channel, what the main window has received. */
    pushed: [] as [channel: string, payload: unknown][],
    workers: [] as ReturnType<typeof standInWorker>[],
    /** Whether workers answer by themselves. */
    hasQuickWorkers: true,
    async start() {
      server.origin = `http://127.0.0.1:${(await startRemoteWebServer({ appName: 'Kivo Mediascope', openWorkerWindow })).port}`;
    },
    ask: (path: string, asking?: Parameters<typeof askServer>[2]) => askServer(server.origin, path, asking),
    connect: (headers?: Record<string, string>, path?: string) => connectPhone(server.origin, headers, path),
  };

  const openWorkerWindow: OpenWorkerWindow = (filePath, onGone) => {
    const worker = standInWorker(filePath, onGone, () => server.hasQuickWorkers);
    server.workers.push(worker);
    return worker;
  };

  beforeEach(async () => {
    for (const level of ['log', 'warn', 'error'] as const)
      vi.spyOn(console, level).mockImplementation(() => {});
    Object.assign(server, { pushed: [], workers: [], hasQuickWorkers: true });
    addPage({
      id: 1,
      kind: 'main',
      isDestroyed: () => false,
      send: (on, what) => server.pushed.push([on, what]),
    });
    saveRemoteWebPortSettings({ mode: 'auto', port: randomInt(10_000, 30_000) });
    await server.start();
  });
  afterEach(async () => {
    server.hasQuickWorkers = true;
    server.workers.at(-1)?.finish();
    await stopRemoteWebServer();
    await vi.waitUntil(() => remoteThumbStatus().running === 0, 15_000);
    removePage(1);
    vi.restoreAllMocks();
  });
  return server;
}

function standInWorker(firstPath: string, die: () => void, isQuick: () => boolean) {
  const controls: RemoteWebControl[] = [];
  const opened = [firstPath];
  const finish = () => workerIsIdle(page);
  const page: Page = {
    id: 2,
    kind: 'remote-edit-worker',
    isDestroyed: () => false,
    send(channel, control: RemoteWebControl) {
      if (channel === 'preview:set-file') return void opened.push(control.filePath);
      controls.push(control);
      if (isQuick()) setImmediate(finish);
    },
  };
  if (isQuick()) setImmediate(finish);
  return { page, controls, opened, finish, die, destroy: vi.fn() };
}
