// What a phone asks of a large library, in the order in which it does.
import assert from 'node:assert';
import { rmSync } from 'node:fs';
import { get } from 'node:http';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { finished } from 'node:stream/promises';
import { startRemoteWebServer, stopRemoteWebServer } from '../main/remote/server.ts';
import {
  closeLibrary,
  deletePersistedFiles,
  getFilePathByFileName,
  openLibrary,
  setRating,
} from '../main/store/index.ts';
import { type Figures, secondsOf } from './figure.ts';
import { libraryRoot, makeLibrary, markAllFiles } from './library.ts';

/**
 * In seconds. Before the listing a file is deleted, and before the filter a rating is changed, so that neither request
 * is answered from what was read earlier.
 */
async function timePhoneRequests(userData = makeLibrary(100_000)) {
  openLibrary();
  const { port } = await startRemoteWebServer({
    appName: 'Benchmark',
    openWorkerWindow: () => assert.fail('Nothing is edited'),
  });
  const ask = (path: string) =>
    new Promise((resolve, reject) =>
      get({ port, path, host: '127.0.0.1', headers: { 'accept-encoding': 'gzip' } }, (answer) =>
        answer.statusCode === 200
          ? resolve(finished(answer.resume()))
          : reject(new Error(`${path}: ${answer.statusCode}`)),
      ).on('error', reject),
    );
  try {
    const delay = monitorEventLoopDelay({ resolution: 1 });
    delay.enable();
    await ask('/api/files');
    deletePersistedFiles([getFilePathByFileName('DSC_0000.NEF') ?? '']);
    const listing = await secondsOf(() => ask('/api/files'));
    // The listing has looked for thumbnails, which are missing here. That is noted in the index, which is read again.
    await ask('/api/filter-options');
    setRating(`${libraryRoot}/any.nef`, 3);
    const filters = encodeURIComponent(
      JSON.stringify({ cameraModels: ['NIKON Z 8'], isos: ['400'], fileName: 'dsc*' }),
    );
    const filterOptions = await secondsOf(() => ask(`/api/filter-options?filters=${filters}`));
    delay.disable();
    return { listing, filterOptions, held: delay.max / 1e9 };
  } finally {
    await stopRemoteWebServer();
    closeLibrary();
    rmSync(userData, { recursive: true, force: true });
  }
}

export const figures = {
  phoneListing: {
    name: 'List 100,000 files for a phone',
    atMost: 1,
    measure: async () => ({ value: (await timePhoneRequests()).listing }),
  },
  phoneFilterOptions: {
    name: 'Filter options of 100,000 files for a phone',
    atMost: 0.3,
    measure: async () => ({ value: (await timePhoneRequests()).filterOptions }),
  },
  phoneFilterAfterMark: {
    name: 'Filter options of 500,000 marked photos, after a mark',
    atMost: 1.5,
    measure: async () => {
      // One file in ten is a clip.
      const userData = makeLibrary(555_555);
      markAllFiles();
      return { value: (await timePhoneRequests(userData)).filterOptions };
    },
  },
  phoneHold: {
    name: 'Hold the main loop while a phone lists 100,000 files',
    atMost: 0.1,
    measure: async () => ({ value: (await timePhoneRequests()).held }),
  },
} satisfies Figures;
