// The page for phones, and what lets it be put on a home screen.
import { readFile } from 'node:fs/promises';
import path from 'node:path';
import { REMOTE_ICON_PATH, REMOTE_WEB_PATH } from '../../../common/remote/routes.ts';
import { openPicture } from '../../pictures/index.ts';
import { applicationFolder } from '../../programs/index.ts';
import { sendBuffer } from './answers.ts';

const BACKGROUND = '#09090b';

/** `frame-ancestors` counts only in a header. The rest of the content policy stands in the page itself. */
export async function sendPage(): Promise<Response> {
  const page = await readFile(path.join(applicationFolder, 'dist/phone/index.html'));
  return sendBuffer(200, page, 'text/html; charset=utf-8', {
    'content-security-policy': "frame-ancestors 'none'",
  });
}

const icon = (sizes: string) => ({ src: REMOTE_ICON_PATH, type: 'image/png', sizes });

export const REMOTE_MANIFEST = {
  name: 'Kivoma Remote',
  short_name: 'Kivo Remote',
  start_url: REMOTE_WEB_PATH,
  scope: '/',
  display: 'standalone',
  background_color: BACKGROUND,
  theme_color: BACKGROUND,
  icons: [icon('128x128'), icon('192x192'), { ...icon('512x512'), purpose: 'any maskable' }],
};

/** The application's lens, on a ground without corners: a phone cuts its own shape out of it. */
const ICON = `<svg xmlns="http://www.w3.org/2000/svg" width="512" height="512" viewBox="0 0 24 24" fill="none">
  <rect width="24" height="24" fill="#3a3a3f"/>
  <circle cx="12" cy="12" r="6.5" fill="#161617" stroke="#ececee" stroke-width="1.75"/>
  <path d="M12 8.75A3.25 3.25 0 0 0 8.75 12" stroke="#5aa2f7" stroke-width="1.75" stroke-linecap="round"/>
</svg>`;

let iconPng: Promise<Buffer> | undefined;

export async function sendIcon(): Promise<Response> {
  iconPng ??= openPicture(Buffer.from(ICON)).then((icon) => icon.png().toBuffer());
  return sendBuffer(200, await iconPng, 'image/png');
}
