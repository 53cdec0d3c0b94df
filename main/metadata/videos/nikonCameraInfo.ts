import { exposureTime } from '../../../common/metadata/exposureTime.ts';
import { type Bytes, boxAt, contentOf, wholeOf } from '../../containers/index.ts';
import { aperture, millimetres } from '../stills/format.ts';

/** What a Nikon writes into its clips about itself. The members hold null where it doesn't. */
interface NikonCameraInfo {
  make: string | null;
  model: string | null;
  firmware: string | null;
  serialNumber: string | null;
  lensModel: string | null;
  lensSerialNumber: string | null;
  /** "2024:05:03 09:15:02", at the camera. */
  dateTime: string | null;
  /** "+09:00". */
  timezone: string | null;
  iso: string | null;
  aperture: string | null;
  exposureTime: string | null;
  focalLength: string | null;
  /** The name of the Picture Control. */
  profile: string | null;
}

/** By the numbers that Exif gives to the types of values. */
const SIZES: Record<number, number | undefined> = {
  1: 1,
  2: 1,
  3: 2,
  4: 4,
  5: 8,
  6: 1,
  7: 1,
  8: 2,
  9: 4,
  10: 8,
};

export function parseNikonCameraInfo(bytes: Bytes): NikonCameraInfo {
  const records = contentOf(bytes, boxAt(bytes, wholeOf(bytes), 'moov', 'udta', 'NCDT', 'NCTG'));
  return describe(valuesIn(records ?? Buffer.alloc(0)));
}

function describe(values: Map<number, Buffer>): NikonCameraInfo {
  const text = (tag: number) => textIn(values.get(tag));
  const shown = (tag: number, show: (value: number) => string | null) => {
    const value = values.get(tag);
    return value && value.length >= 8 ? show(value.readUInt32BE(0) / value.readUInt32BE(4)) : null;
  };
  return {
    make: text(0x01),
    model: text(0x02),
    firmware: text(0x03),
    dateTime: text(0x12),
    timezone: text(0x19),
    // From here on the tags of Exif, behind 0x110.
    exposureTime: shown(0x110829a, exposureTime),
    aperture: shown(0x110829d, aperture),
    focalLength: shown(0x110920a, millimetres),
    serialNumber: text(0x110a431),
    lensModel: text(0x110a434),
    lensSerialNumber: text(0x110a435),
    // And from here on those of the maker note, behind 0x200.
    profile: pictureControl(values.get(0x2000023)),
    iso: sensitivity(values.get(0x2000025)),
  };
}

/** Records one behind the other: a tag, the type and the count of its values, the values. */
function valuesIn(records: Buffer): Map<number, Buffer> {
  const values = new Map<number, Buffer>();
  for (let offset = 0; offset + 8 <= records.length; ) {
    const size = SIZES[records.readUInt16BE(offset + 4)];
    const end = offset + 8 + (size ?? 0) * records.readUInt16BE(offset + 6);
    if (!size || end > records.length) break;
    values.set(records.readUInt32BE(offset), records.subarray(offset + 8, end));
    offset = end;
  }
  return values;
}

function textIn(value: Buffer | undefined): string | null {
  const text = value?.toString('latin1').replace(/\0.*/s, '').trim();
  return text || null;
}

function pictureControl(value: Buffer | undefined): string | null {
  const start = value && value.toString('latin1', 0, 2) < '03' ? 4 : 8;
  // It comes in capitals, as "N-LOG". What has no vowel, such as HLG, is an abbreviation and stays.
  const name = textIn(value?.subarray(start, start + 20));
  return name?.replace(/\B[A-Z]*[AEIOUY][A-Z]*/g, (letters) => letters.toLowerCase()) ?? null;
}

/** In twelfths of a stop, where 60 stands for ISO 100. */
function sensitivity(value: Buffer | undefined): string | null {
  const steps = value?.[0];
  return steps ? String(Math.round(100 * 2 ** (steps / 12 - 5))) : null;
}
