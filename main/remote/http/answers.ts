// How bodies are read and written.
import { promisify } from 'node:util';
import { constants, gzip } from 'node:zlib';
import { asObject, type UnknownRecord } from '../../../common/base/json.ts';
import type { RemoteRefusal } from '../../../common/remote/routes.ts';

const REMOTE_MAX_JSON_BODY_BYTES = 128 * 1024;
export const JPEG_MIME = 'image/jpeg';
const JSON_MIME = 'application/json; charset=utf-8';

type ExtraHeaders = Record<string, string>;

export function sendBuffer(status: number, bytes: Uint8Array, type: string, extra?: ExtraHeaders): Response {
  const headers = { 'content-type': type, 'content-length': String(bytes.length), ...extra };
  return new Response(bytes, { status, headers });
}

export function sendJson(status: number, payload: object, extra?: ExtraHeaders): Response {
  return sendBuffer(status, Buffer.from(JSON.stringify(payload)), JSON_MIME, extra);
}

export const sendFailure = (status: number, error: string) =>
  sendJson(status, { ok: false, error } satisfies RemoteRefusal);

/** Compressed beside the main loop, for a client that accepts that. */
export async function sendLargeJson(request: Request, json: Uint8Array): Promise<Response> {
  const acceptsGzip = /\bgzip\b(?!\s*;\s*q=0(\.0*)?\s*(,|$))/i.test(
    request.headers.get('accept-encoding') ?? '',
  );
  if (!acceptsGzip) return sendBuffer(200, json, JSON_MIME);
  const packed = await promisify(gzip)(json, { level: constants.Z_BEST_SPEED, chunkSize: 2 ** 20 });
  return sendBuffer(200, packed, JSON_MIME, { 'content-encoding': 'gzip', vary: 'accept-encoding' });
}

/** An empty body, and JSON that is no record, count as an empty record. */
export async function readJsonBody({ body }: Request): Promise<UnknownRecord> {
  const pieces: Uint8Array[] = [];
  let size = 0;
  // To cancel the body would end the connection before the client has its answer.
  for await (const piece of body?.values({ preventCancel: true }) ?? []) {
    size += piece.length;
    if (size > REMOTE_MAX_JSON_BODY_BYTES) throw new Error('Request body too large');
    pieces.push(piece);
  }
  return (size > 0 && asObject(JSON.parse(Buffer.concat(pieces).toString()))) || {};
}
