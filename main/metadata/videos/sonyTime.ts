import { type Bytes, boxAt, contentOf, metaOf, readMovie } from '../../containers/index.ts';

const ROUNDING_SEC = 2;

/**
 * When a Sony began a clip, by its own clock and with its zone: "2026-04-26T10:25:15+01:00". It says so in XML, behind the
 * pictures. The clip's header has the time in UTC. Where that is neither the clip's start nor its end, somebody has
 * corrected it, and the XML is out of date.
 */
export function sonyTimeIn(bytes: Bytes): string | null {
  // Clips of others can have thousands of boxes, each of which would be read in search of the XML.
  const meta = bytes.at(8, 4)?.toString('latin1') === 'XAVC' ? metaOf(bytes) : null;
  const xml = meta && contentOf(bytes, boxAt(bytes, meta, 'xml '));
  const time = xml && /<CreationDate value="([^"]+)"/.exec(xml.toString('latin1'))?.[1];
  const movie = time ? readMovie(bytes) : null;
  if (!time || !movie?.createdAt) return null;
  const secondsIn = (movie.createdAt - Date.parse(time)) / 1000;
  const isAt = (second: number) => Math.abs(secondsIn - second) < ROUNDING_SEC;
  return isAt(0) || isAt(movie.durationSeconds) ? time : null;
}
