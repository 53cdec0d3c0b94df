import { requestedPart } from '../../common/base/byteRange.ts';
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
  const { status, start, end, ...part } = requestedPart(
    isSameVersion ? asked.get('range') : null,
    media.size,
  );
  for (const [name, value] of Object.entries(part.headers)) headers.set(name, value);
  headers.set('content-type', media.type);

  const hasBody = method !== 'HEAD' && end > start;
  return new Response(hasBody ? contentOf(media, start, end) : null, { status, headers });
}
