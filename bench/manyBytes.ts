import { contract } from '../bridge/contract/index.ts';
import { inApplication } from './application.ts';
import type { Figures } from './figure.ts';

/** Just under what one message may hold. Larger buffers travel by ticket. */
const length = 60_000_000;

const request = `(async () => {
  const start = performance.now();
  const bytes = await vexaAPI.getExternalApps();
  const seconds = (performance.now() - start) / 1000;
  if (bytes.length !== ${length}) throw new Error(bytes.length + ' bytes arrived');
  return seconds;
})()`;

export const figures = {
  manyBytes: {
    name: '60 MB from the main process to a page',
    atMost: 0.6,
    measure: () =>
      inApplication(
        async ({ BrowserWindow, ipcMain }, { channel, length, request }) => {
          // An ordinary request is answered with many bytes, so that they travel as every answer does.
          const bytes = new Uint8Array(length).fill(1);
          ipcMain.removeHandler(channel);
          ipcMain.handle(channel, () => bytes);
          return { value: await BrowserWindow.getAllWindows()[0]?.webContents.executeJavaScript(request) };
        },
        { channel: contract.getExternalApps.channel, length, request },
      ),
  },
} satisfies Figures;
