import { addVideoSourceTime, CAPTURE_TIME } from '../../../common/video/clipTime.ts';

interface ExifTime {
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
  return fps > 0 ? addVideoSourceTime(creationTime, frameNumber / fps) : creationTime;
}
