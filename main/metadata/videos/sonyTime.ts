import { type Bytes, boxAt, contentOf, metaOf, readMovie } from '../../containers/index.ts';

const SAME_MOMENT_MS = 60_000;

/**
 * When a Sony began a clip, by its own clock and with its zone: "2026-04-26T10:25:15+01:00". It says so in XML, behind the
 * pictures. The clip's header has the time in UTC. If that is another moment, somebody has corrected it there.
 */
export function sonyTimeIn(bytes: Bytes): string | null {
  // Clips of others can have thousands of boxes, each of which would be read in search of the XML.
  const meta = bytes.at(8, 4)?.toString('latin1') === 'XAVC' ? metaOf(bytes) : null;
  const xml = meta && contentOf(bytes, boxAt(bytes, meta, 'xml '));
  const time = xml && /<CreationDate value="([^"]+)"/.exec(xml.toString('latin1'))?.[1];
  if (!time) return null;
  const inHeader = readMovie(bytes)?.createdAt ?? 0;
  return Math.abs(Date.parse(time) - inHeader) < SAME_MOMENT_MS ? time : null;
}
