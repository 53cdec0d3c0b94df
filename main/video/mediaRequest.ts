import { contentOf, filePathIn, findMediaFile, type MediaFile } from './mediaFile.ts';

/** Answers a page that shows, plays or reads a media file, or a picture that was made from one. */
export async function answerMediaRequest(request: Request): Promise<Response> {
  try {
    const media = await findMediaFile(filePathIn(request.url, process.platform));
    return media ? answerWith(media, request) : new Response(null, { status: 403, headers: READABLE });
  } catch {
    return new Response(null, { status: 404, headers: READABLE });
  }
}

/** Only our own pages can ask here. They read the pixels of what they draw, and why there is nothing to draw. */
const READABLE = { 'access-control-allow-origin': '*' };

function answerWith(media: MediaFile, { method, headers: asked }: Request): Response {
  const headers = new Headers({
    ...READABLE,
    // Kept by the page, but shown again only after asking whether the file is still the same.
    'cache-control': 'no-cache',
    etag: media.version,
    'last-modified': media.changedAt.toUTCString(),
  });
  if (asked.get('if-none-match') === media.version) return new Response(null, { status: 304, headers });

  const isSameVersion = (asked.get('if-range') ?? media.version) === media.version;
  const { status, start, end } = requestedPart(isSameVersion ? asked.get('range') : null, media.size);
  headers.set('accept-ranges', 'bytes');
  headers.set('content-type', media.type);
  headers.set('content-length', String(end - start));
  if (status === 206) headers.set('content-range', `bytes ${start}-${end - 1}/${media.size}`);
  if (status === 416) headers.set('content-range', `bytes */${media.size}`);

  const hasBody = method !== 'HEAD' && end > start;
  return new Response(hasBody ? contentOf(media, start, end) : null, { status, headers });
}

/** One range of bytes is served. A header that asks for several, or makes no sense, asks for the whole file. */
function requestedPart(range: string | null, size: number): { status: number; start: number; end: number } {
  const [, first = '', last = ''] = /^bytes=(\d*)-(\d*)$/.exec(range ?? '') ?? [];
  const isBackwards = first !== '' && last !== '' && Number(first) > Number(last);
  if (first + last === '' || isBackwards) return { status: 200, start: 0, end: size };

  const start = first ? Number(first) : Math.max(0, size - Number(last));
  const end = first && last ? Math.min(size, Number(last) + 1) : size;
  return start < end ? { status: 206, start, end } : { status: 416, start: 0, end: 0 };
}
