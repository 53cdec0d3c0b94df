// Times within a clip, and the capture times of its frames.
import { parseTypedNumber } from '../base/numbers.ts';

/** Year, month, day, time, fraction, zone, and whatever follows. */
export const CAPTURE_TIME =
  /^(\d{4})[-:](\d\d)[-:](\d\d)[T ](\d\d:\d\d:\d\d)(?:\.(\d+))?(Z|[+-]\d\d:?\d\d)?(.*)/s;
const MICROSECONDS = 1_000_000;

/** When a moment of a clip was taken, in the clip's zone as it is written. What can't be read comes back unchanged. */
export function addVideoSourceTime(creationTime: string, sourceTimeSec: number): string {
  const match = CAPTURE_TIME.exec(creationTime);
  if (!match) return creationTime;
  const [, year, month, day, time = '', fraction = '', zone = '', rest] = match;
  // A camera whose clock was never set writes zeros.
  if (rest || year === '0000') return creationTime;

  const microseconds = Number(fraction.padEnd(6, '0').slice(0, 6)) + Math.round(sourceTimeSec * MICROSECONDS);
  const seconds = Math.floor(microseconds / MICROSECONDS);
  // The zone stays the same, so the wall clock can be counted on as if it were UTC.
  const start = Date.UTC(Number(year), Number(month) - 1, Number(day), ...time.split(':').map(Number));
  const wallClock = new Date(start + seconds * 1000);
  if (Number.isNaN(wallClock.getTime())) return creationTime;
  const digits = String(microseconds - seconds * MICROSECONDS).padStart(6, '0');
  return `${wallClock.toISOString().slice(0, 19)}.${digits}${zone}`;
}

/**
 * Most clips have their time in UTC. Programs read a still's time without its zone, and would sort a frame hours away
 * from its clip. So a time in UTC becomes the time of this computer's zone, with the zone. Any other time comes back
 * unchanged.
 */
export function inLocalZone(creationTime: string): string {
  const utc = new Date(creationTime);
  if (!creationTime.endsWith('Z') || Number.isNaN(utc.getTime())) return creationTime;
  const minutes = -Math.round(utc.getTimezoneOffset());
  const wallClock = new Date(utc.getTime() + minutes * 60_000).toISOString().slice(0, -1);
  const zone = [Math.abs(minutes) / 60, Math.abs(minutes) % 60].map((part) =>
    String(Math.floor(part)).padStart(2, '0'),
  );
  return `${wallClock}${minutes < 0 ? '-' : '+'}${zone.join(':')}`;
}

/** Whole minutes and seconds: "1:05", "60:00". */
export function formatTime(seconds: number): string {
  const whole = Math.max(0, Math.floor(seconds));
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`;
}

/** The whole seconds of "1:30" or "90"; 0 for a text that is neither. */
export function parseTimeInput(text: string): number {
  const parts = text.normalize('NFKC').split(':');
  const [first = 0, second = 0] = parts.map((part) => Math.trunc(parseTypedNumber(part) ?? Number.NaN));
  return (parts.length === 2 ? first * 60 + second : first) || 0;
}
