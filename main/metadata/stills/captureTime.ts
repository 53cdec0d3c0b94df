import { type Exif, textOf } from '../../containers/index.ts';

/** By when the shutter opened, when the picture became a file, and when that was last changed. */
const TIMES = [
  { time: 0x9003, fraction: 0x9291 },
  { time: 0x9004, fraction: 0x9292 },
  { time: 0x0132, fraction: 0x9290 },
];

/** The wall time at the camera, without a zone: it reads the same wherever the computer is. */
export function readCaptureTime({ image, photo }: Exif): string | null {
  const textIn = (tag: number) => (photo && textOf(photo, tag)) || textOf(image, tag) || '';
  for (const { time, fraction } of TIMES) {
    const [, date, clock] = /^(\d{4}\D\d\d\D\d\d)\D(\d\d\D\d\d\D\d\d)/.exec(textIn(time)) ?? [];
    // A camera whose clock was never set writes zeros.
    if (!date || !clock || /^0000|\D00/.test(date)) continue;
    const digits = /^\d{1,6}/.exec(textIn(fraction))?.[0];
    const wallTime = `${date.replace(/\D/g, '-')} ${clock.replace(/\D/g, ':')}`;
    return digits ? `${wallTime}.${digits}` : wallTime;
  }
  return null;
}
