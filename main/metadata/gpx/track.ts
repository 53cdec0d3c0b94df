import { readFile, stat } from 'node:fs/promises';

export interface TrackPoint {
  latitude: number;
  longitude: number;
  /** In milliseconds since 1970. */
  time: number;
}

const MAX_BYTES = 64 * 2 ** 20;

/** The points of a GPX file that have a time, the earliest first. */
export async function readTrack(gpxPath: string): Promise<TrackPoint[]> {
  const { size } = await stat(gpxPath);
  if (size > MAX_BYTES) throw new Error('The GPX file is larger than 64 MB');
  return trackPointsIn(await readFile(gpxPath, 'utf8'));
}

/** What isn't markup, whatever it looks like. */
const COMMENTS = /<!--.*?(?:-->|$)|<!\[CDATA\[.*?(?:\]\]>|$)/gs;
const START_OF_POINT = /<(?:\w+:)?(?=(?:trkpt|rtept|wpt)\s)/;
/** A point is read as far as its extensions, which may have times of their own. */
const END_OF_POINT = /<\/(?:\w+:)?(?:trkpt|rtept|wpt)>|<(?:\w+:)?extensions/;

/** Looks for points in the text itself: with no XML reader, there are no entities that make a small file huge. */
export function trackPointsIn(gpx: string): TrackPoint[] {
  const points = gpx.replace(COMMENTS, '').split(START_OF_POINT).slice(1).map(readPoint);
  return points.filter((point) => point !== null).sort((a, b) => a.time - b.time);
}

function readPoint(text: string): TrackPoint | null {
  const [point = ''] = text.split(END_OF_POINT, 1);
  const [tag] = point.split('>', 1);
  const latitude = Number.parseFloat(/\slat\s*=\s*["']([^"']*)/.exec(tag ?? '')?.[1] ?? '');
  const longitude = Number.parseFloat(/\slon\s*=\s*["']([^"']*)/.exec(tag ?? '')?.[1] ?? '');
  const time = parseTime(/<(?:\w+:)?time>([^<]*)</.exec(point)?.[1] ?? '');
  const isWhole = Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180 && !Number.isNaN(time);
  return isWhole && !tag?.endsWith('/') ? { latitude, longitude, time } : null;
}

/** Times of GPX files are those of Greenwich; some programs leave out the "Z" that says so. */
function parseTime(text: string): number {
  const time = text.trim();
  return Date.parse(/(Z|[+-]\d\d:?\d\d)$/i.test(time) ? time : `${time}Z`);
}
