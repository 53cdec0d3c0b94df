// A small application that uses the local shell as a real one does. Its test reaches the rest from outside.
import { readFile } from 'node:fs/promises';
import path from 'node:path';
import { app, BrowserWindow, ipcMain, protocol } from 'electron';

const folder = import.meta.dirname;
const types: Record<string, string> = { '.html': 'text/html', '.css': 'text/css', '.js': 'text/javascript' };

app.setPath('userData', app.commandLine.getSwitchValue('user-data-dir'));
app.commandLine.appendSwitch('enable-features', 'PlatformHEVCDecoderSupport');
const privileges = { standard: true, secure: true, supportFetchAPI: true, stream: true };
protocol.registerSchemesAsPrivileged([
  { scheme: 'kivoma-app', privileges },
  { scheme: 'kivoma-video', privileges: { ...privileges, corsEnabled: true } },
]);

if (app.requestSingleInstanceLock()) void app.whenReady().then(start);
else app.quit();

function start(): void {
  app.on('second-instance', (_event, argv) => console.log('second launch:', argv.at(-1)));
  protocol.handle('kivoma-app', answerPage);
  protocol.handle('kivoma-video', answerMedia);
  ipcMain.handle('add', (_message, one: number, other: number) => one + other);
  ipcMain.handle('echo', (_message, value: unknown) => value);
  ipcMain.handle('bytes', (_message, length: number) => new Uint8Array(length).fill(7));
  ipcMain.handle('fail', () => {
    throw new Error('no such picture');
  });
  ipcMain.handle('who', ({ sender, senderFrame }) => ({ id: sender.id, url: senderFrame?.url }));
  openWindow();
}

function openWindow(): void {
  const window = new BrowserWindow({
    show: false,
    width: 900,
    height: 600,
    webPreferences: { preload: path.join(folder, 'preload.cjs') },
  });
  window.webContents.on('will-navigate', (event) => event.preventDefault());
  window.once('ready-to-show', () => window.show());
  void window.loadURL('kivoma-app://app/page.html');
}

async function answerPage({ url }: Request): Promise<Response> {
  const file = path.join(folder, path.basename(new URL(url).pathname));
  const policy =
    "default-src 'none'; script-src 'self'; style-src 'self'; img-src kivoma-video:; connect-src kivoma-video:";
  const headers = { 'content-type': types[path.extname(file)] ?? '', 'content-security-policy': policy };
  return new Response(await readFile(file), { headers });
}

/** The numbers from 0 to 255, of which a part can be asked for. */
function answerMedia({ headers }: Request): Response {
  const bytes = Uint8Array.from({ length: 256 }, (_, at) => at);
  const [, first, last] = /^bytes=(\d+)-(\d+)$/.exec(headers.get('range') ?? '') ?? [];
  const part = first && last ? bytes.subarray(Number(first), Number(last) + 1) : bytes;
  return new Response(part, {
    status: first ? 206 : 200,
    headers: { 'access-control-allow-origin': '*', 'content-type': 'application/octet-stream' },
  });
}
