// All that the player's page can ask for.
import { open, readFile, stat } from 'node:fs/promises';
import path from 'node:path';
import { requestedPart } from '../../common/base/byteRange.ts';
import { readLutFile, scanLutFolders } from '../../common/video/lutFiles.ts';
import { PLAYER_API, type PlayerAction } from '../../common/video/playerPage.ts';
import type { Player } from './player.ts';

const PAGE_TYPES: Record<string, string> = {
  '.css': 'text/css',
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript',
};
const CONTENT_POLICY = "default-src 'self'; style-src 'self' 'unsafe-inline'; img-src 'self' data:";
const PIECE_BYTES = 2 ** 20;

export async function answerPage(request: Request, player: Player, pages: string): Promise<Response> {
  const { pathname } = new URL(request.url);
  try {
    if (!pathname.startsWith(PLAYER_API)) return await pageFile(pages, pathname);
    const answer = await answerQuestion(pathname.slice(PLAYER_API.length), request, player);
    answer.headers.set('cache-control', 'no-store');
    return answer;
  } catch (error) {
    console.error(`No answer to ${pathname}:`, error);
    return nothing(404);
  }
}

const nothing = (status = 204) => new Response(null, { status });

async function pageFile(pages: string, pathname: string): Promise<Response> {
  const file = path.join(pages, pathname);
  const type = PAGE_TYPES[path.extname(file)];
  if (!type || !file.startsWith(pages + path.sep)) return nothing(404);
  const headers = { 'content-type': type, 'content-security-policy': CONTENT_POLICY };
  return new Response(await readFile(file), { headers });
}

async function answerQuestion(question: string, request: Request, player: Player): Promise<Response> {
  const [topic, first, second] = question.split('/');
  if (topic === 'state') return Response.json(await player.stateAfter(Number(first)));
  if (topic === 'luts') return Response.json(await scanLutFolders(player.lutFolders));
  if (topic === 'lut') return new Response(player.lutPath && (await readLutFile(player.lutPath)));
  if (topic === 'action') {
    const action: PlayerAction = JSON.parse(await request.text());
    player.act(action);
    return nothing();
  }

  const clip = player.clipWith(Number(first));
  if (clip && topic === 'clip') return clipContent(clip.file, request.headers.get('range'));
  const picture = await clip?.picture;
  // The page may not know yet that another clip has been opened.
  if (!clip || topic !== 'frame' || typeof picture !== 'object') return nothing();
  const frame = await clip.decoder.frameAt(Number(second), picture);
  // Behind the last frame. When the clip itself is gone, this throws.
  if (!frame) await stat(clip.file);
  return frame ? new Response(frame) : nothing();
}

async function clipContent(file: string, range: string | null): Promise<Response> {
  const { size } = await stat(file);
  const { status, start, end, headers } = requestedPart(range, size);
  const content = end > start ? ReadableStream.from(piecesOf(file, start, end)) : null;
  return new Response(content, { status, headers: { ...headers, 'content-type': 'video/mp4' } });
}

/** The file is open only while a piece is read, so that a paused clip can be moved, or its card ejected. */
async function* piecesOf(file: string, start: number, end: number): AsyncGenerator<Uint8Array> {
  for (let position = start; position < end; position += PIECE_BYTES) {
    const piece = new Uint8Array(Math.min(PIECE_BYTES, end - position));
    {
      await using opened = await open(file);
      await opened.read(piece, 0, piece.length, position);
    }
    yield piece;
  }
}
