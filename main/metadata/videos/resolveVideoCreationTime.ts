import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';

/**
 * When a clip was begun, as the camera's own clock showed it where that is known: "2024-05-03T09:15:02+09:00".
 */
export function resolveVideoCreationTime(
  ffprobeTime: string | null | undefined,
  nikonDateTime: string | null | undefined,
  nikonTimeZone: string | null | undefined,
): string | null {
  const [, date, clock] = /^(\d{4}\D\d\d\D\d\d)\D(\d\d:\d\d:\d\d(?:\.\d+)?)/.exec(nikonDateTime ?? '') ?? [];
  if (!date || !clock || date.startsWith('0000')) return ffprobeTime || null;
  const [, hours, minutes] = /^([+-]\d\d):?(\d\d)$/.exec(nikonTimeZone ?? '') ?? [];
  const zone = hours ? `${hours}:${minutes}` : '';
  return `${date.replace(/\D/g, '-')}T${clock}${zone}`;
}

/** More than one hour: after a change to or from summer time, the file times on memory cards are off by as much. */
const PROVEN_MS = 75 * 60_000;
/** File times are rounded. */
const ROUNDING_MS = 60_000;

/**
 * A clip's capture time, without the "Z" where that is wrong. Many cameras write the time of their clock as if it were in
 * UTC. East of Greenwich, such a clip seems to be recorded after the last change to its file, at `changedAt`.
 */
export function timeByClock(
  { creationTime = null, durationSeconds }: FileMetadata,
  changedAt: number,
): string | null {
  if (!creationTime?.endsWith('Z')) return creationTime;
  const onClock = creationTime.slice(0, -1);
  const startsLate = Date.parse(creationTime) - changedAt;
  const endsLate = startsLate + (durationSeconds ?? 0) * 1000;
  const isOfClock = startsLate > ROUNDING_MS && endsLate > PROVEN_MS && changedAt > Date.parse(onClock);
  return isOfClock ? onClock : creationTime;
}
