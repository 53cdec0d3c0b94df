const CAPTURE_TIME = /^(\d{4})[-:](\d\d)[-:](\d\d)[T ](\d\d:\d\d:\d\d)(?:\.(\d+))?(Z|[+-]\d\d:?\d\d)?(.*)/s;
const MICROSECONDS = 1_000_000;

export interface ExifTime {
  /** "2024:05:01 10:00:00" */
  dateTime: string;
  /** The digits behind the seconds, without zeros at the end; missing when the time has no fraction. */
  subSecTime?: string;
  /** "+09:00" */
  offsetTime?: string;
}

/** Null when the text does not begin with a date and a time. */
export function parseExifCreationTime(creationTime: unknown): ExifTime | null {
  const match = CAPTURE_TIME.exec(String(creationTime));
  if (!match) return null;
  const [, year, month, day, time, fraction, zone] = match;
  return {
    dateTime: `${year}:${month}:${day} ${time}`,
    subSecTime: fraction?.replace(/0+$/, ''),
    offsetTime: zone === 'Z' ? '+00:00' : zone && `${zone.slice(0, 3)}:${zone.slice(-2)}`,
  };
}

/** When a frame of a clip was taken, in the clip's zone as it is written. What can't be read comes back unchanged. */
export function calculateFrameTimestamp(creationTime: string, frameNumber: number, fps: number): string {
  const match = CAPTURE_TIME.exec(creationTime);
  if (!match || !Number.isFinite(frameNumber) || !Number.isFinite(fps) || fps <= 0) return creationTime;
  const [, year, month, day, time, fraction = '', zone = '', rest] = match;
  const microseconds =
    Number(fraction.padEnd(6, '0').slice(0, 6)) + Math.round((frameNumber / fps) * MICROSECONDS);
  const seconds = Math.floor(microseconds / MICROSECONDS);
  // The zone stays the same, so the wall clock can be counted on as if it were UTC.
  const wallClock = new Date(Date.parse(`${year}-${month}-${day}T${time}Z`) + seconds * 1000);
  if (rest || Number.isNaN(wallClock.getTime())) return creationTime;
  const digits = String(microseconds - seconds * MICROSECONDS).padStart(6, '0');
  return `${wallClock.toISOString().slice(0, 19)}.${digits}${zone}`;
}
