// LibRaw finds a camera's colour matrix by its name, and has none for Nikon's newest bodies. In our copy of such a
// file, the body takes the name of the one whose sensor it shares.
import { findEntry } from './firstDirectory.ts';

const SENSOR_TWINS: Record<string, string> = {
  'NIKON Z5_2': 'NIKON Z f',
  'NIKON Z50_2': 'NIKON Z 50',
  'NIKON ZR': 'NIKON Z6_3',
};

/** Bytes that the buffer must have behind the file, since a twin's name may be longer. */
export const ROOM_FOR_NAME = 16;

const MODEL_TAG = 0x0110;

export function withNameOfSensorTwin(file: Uint8Array): Uint8Array {
  const bytes = Buffer.from(file.buffer, 0, file.length + ROOM_FOR_NAME);
  const entry = findEntry(bytes, MODEL_TAG);
  if (entry === null) return file;
  const start = bytes.readUInt32LE(entry + 8);
  const length = Math.min(bytes.readUInt32LE(entry + 4), 64);
  const model = bytes
    .toString('latin1', start, start + length)
    .replaceAll('\0', '')
    .trim();
  const twin = Object.hasOwn(SENSOR_TWINS, model) && SENSOR_TWINS[model];
  if (!twin) return file;

  bytes.write(twin, file.length, 'latin1');
  bytes.writeUInt32LE(twin.length + 1, entry + 4);
  bytes.writeUInt32LE(file.length, entry + 8);
  return new Uint8Array(file.buffer);
}
