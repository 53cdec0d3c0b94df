import { type Bytes, type Exif, findIptcText, textOf } from '../../containers/index.ts';
import { xmpText } from './xmp.ts';

/** When the shutter opened, when the picture became a file, and when that was last changed. */
const TAKEN = { time: 0x9003, fraction: 0x9291 };
const DIGITISED = { time: 0x9004, fraction: 0x9292 };
const CHANGED = { time: 0x0132, fraction: 0x9290 };

const ZONE_OF_TAKEN = 0x9011;

const IPTC_DAY = 55;
const IPTC_CLOCK = 60;

/** The wall time at the camera, without a zone: it reads the same wherever the computer is. */
export function readCaptureTime(bytes: Bytes, exif: Exif | null, xmp: string): string | null {
  const inExif = (tags: typeof TAKEN) => exif && exifTime(exif, tags);
  const inXmp = (property: string) => xmpText(xmp, property) ?? '';
  const inIptc = (entry: number) => findIptcText(bytes, entry) ?? '';
  return (
    inExif(TAKEN) ??
    wallTime(inXmp('exif:DateTimeOriginal')) ??
    wallTime(inXmp('photoshop:DateCreated')) ??
    wallTime(`${inIptc(IPTC_DAY)} ${inIptc(IPTC_CLOCK)}`) ??
    inExif(DIGITISED) ??
    wallTime(inXmp('exif:DateTimeDigitized')) ??
    // The right day without its time is worth more than the time of an edit.
    wallTime(`${inXmp('photoshop:DateCreated') || inIptc(IPTC_DAY)} 00:00`) ??
    wallTime(xmpText(xmp, 'xmp:CreateDate', 'xap:CreateDate') ?? '') ??
    inExif(CHANGED)
  );
}

/**
 * The zone of the capture time, as "+09:00". Only the zone beside Exif's own time of the shutter can be trusted: for
 * other times, programs write the zone of their computer.
 */
export function readCaptureZone(exif: Exif | null): string | null {
  if (!exif?.photo || !exifTime(exif, TAKEN)) return null;
  return /^[+-]\d\d:\d\d/.exec(textOf(exif.photo, ZONE_OF_TAKEN) ?? '')?.[0] ?? null;
}

function exifTime({ image, photo }: Exif, { time, fraction }: typeof TAKEN): string | null {
  const textIn = (tag: number) => (photo && textOf(photo, tag)) || textOf(image, tag) || '';
  return wallTime(textIn(time), /^\d{1,6}/.exec(textIn(fraction))?.[0]);
}

/** As "2024:03:05 14:07:09", "2024-03-05T14:07:09.5+01:00", "20240305 140709" or "2024:03:05 14:07". */
const TIME = /^(\d{4})\D?(\d\d)\D?(\d\d)\D(\d\d)\D?(\d\d)(?:[^\d+-]?(\d\d)(?:\.(\d{1,6}))?)?/;

function wallTime(text: string, digits?: string): string | null {
  const [, year, month, day, hours, minutes, seconds = '00', fraction = digits] = TIME.exec(text) ?? [];
  // A camera whose clock was never set writes zeros.
  if (!Number(year) || !Number(month) || !Number(day)) return null;
  return `${year}-${month}-${day} ${hours}:${minutes}:${seconds}${fraction ? `.${fraction}` : ''}`;
}
