import { readFile } from 'node:fs/promises';
import path from 'node:path';
import { MEDIA_SCHEME } from './identity.ts';

const TYPES: Record<string, string> = {
  '.css': 'text/css',
  '.html': 'text/html; charset=utf-8',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript',
  '.json': 'application/json',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
  '.woff2': 'font/woff2',
};

/** What our pages may load. The controls' library writes style elements, so styles may stand in the page. */
const CONTENT_POLICY = [
  "default-src 'none'",
  "script-src 'self'",
  "style-src 'self' 'unsafe-inline'",
  "font-src 'self'",
  `img-src 'self' ${MEDIA_SCHEME}: data: blob:`,
  `media-src 'self' ${MEDIA_SCHEME}: blob:`,
  `connect-src 'self' ${MEDIA_SCHEME}:`,
  "worker-src 'self'",
  "base-uri 'none'",
  "form-action 'none'",
].join('; ');

/** Answers with a file of the folder that holds our pages, and with nothing outside it. */
export async function answerPageRequest(folder: string, address: string): Promise<Response> {
  const file = path.join(folder, new URL(address).pathname);
  const type = TYPES[path.extname(file)];
  if (!type || !file.startsWith(folder + path.sep)) return notFound();
  try {
    const headers = { 'content-type': type, 'content-security-policy': CONTENT_POLICY };
    return new Response(await readFile(file), { headers });
  } catch {
    return notFound();
  }
}

const notFound = () => new Response(null, { status: 404 });
