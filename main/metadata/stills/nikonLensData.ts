import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { type Directory, dataOf, type Exif, numberOf, textOf } from '../../containers/index.ts';
import { decipher } from './nikonCipher.ts';

/** What the lens reported when the picture was taken. */
type LensData = Pick<FileMetadata, 'focusDistance' | 'focusPosition' | 'lensPositionAbsolute' | 'lensModel'>;

const LENS_DATA = 0x0098;
const SERIAL_NUMBER = 0x001d;
const SHUTTER_COUNT = 0x00a7;
const MODEL = 0x0110;

/** Where each version keeps the focus distance of an F-mount lens. */
const DISTANCES: Record<string, number> = { '0101': 9, '0201': 9, '0202': 9, '0203': 9, '0204': 10 };
/** The far and the near end of the range in which the subject lies. */
const FOCUS_POSITION = 8;

/** Where each version of the Nikon 1 cameras' lens data keeps the name of the lens. */
const MODELS: Record<string, number> = { '0400': 0x18a, '0401': 0x18a, '0402': 0x18b, '0403': 0x2ac };

/** Z cameras keep two blocks, one for each mount, of which only that of the mounted lens is filled. */
const Z_CAMERA = {
  distanceOfF: 0x0b,
  mount: 0x35,
  distanceRange: 0x4c,
  distance: 0x4e,
  position: 0x5a,
  end: 0x5e,
};

export function readNikonLensData(note: Directory, exif: Exif): LensData {
  const stored = dataOf(note, LENS_DATA);
  const version = stored?.toString('latin1', 0, 4) ?? '';
  const data = stored && (version < '0200' ? stored : decipherLensData(stored, note, exif));
  if (!data) return {};
  if (version.startsWith('08')) return data.length < Z_CAMERA.end ? {} : ofZCamera(data);

  const model = MODELS[version];
  if (model)
    return {
      lensModel: data
        .toString('latin1', model, model + 64)
        .replace(/\0.*/s, '')
        .trim(),
    };
  const distance = data[DISTANCES[version] ?? data.length];
  if (distance === undefined) return {};
  const position = data.readUInt8(FOCUS_POSITION).toString(16).padStart(2, '0');
  return { focusDistance: distanceOfF(distance), focusPosition: `0x${position}` };
}

/** All but the version is under the cipher. */
function decipherLensData(stored: Buffer, note: Directory, { image }: Exif): Buffer | null {
  const serialNumber = textOf(note, SERIAL_NUMBER);
  const shutterCount = numberOf(note, SHUTTER_COUNT);
  if (serialNumber === null || shutterCount === null) return null;
  // Some cameras write no number there, and use a fixed one.
  const fixed = /\bD50$/.test(textOf(image, MODEL) ?? '') ? 0x22 : 0x60;
  const key = /^\d+$/.test(serialNumber) ? Number(serialNumber) : fixed;
  return Buffer.concat([stored.subarray(0, 4), decipher(stored.subarray(4), key, shutterCount)]);
}

function ofZCamera(data: Buffer): LensData {
  if (data.readUInt8(Z_CAMERA.mount) !== 1) {
    const distance = data.readUInt8(Z_CAMERA.distanceOfF);
    return distance > 0 ? { focusDistance: distanceOfF(distance) } : {};
  }
  const isInfinite = data.readUInt8(Z_CAMERA.distanceRange) === 0;
  const distance = metresOf(data.readUInt16LE(Z_CAMERA.distance) / 256);
  // The nearer, the finer the lens measures.
  const digits = distance < 0.35 ? 4 : distance < 1 ? 3 : 2;
  return {
    focusDistance: isInfinite ? 'Inf' : `${distance.toFixed(digits)} m`,
    lensPositionAbsolute: data.readInt32LE(Z_CAMERA.position),
  };
}

const distanceOfF = (code: number) => (code === 0 ? 'inf' : `${metresOf(code).toFixed(2)} m`);

/** Distances are stored by their logarithm. */
const metresOf = (code: number) => 0.01 * 10 ** (code / 40);
