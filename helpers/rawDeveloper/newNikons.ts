// LibRaw finds a camera's colour matrix by its name, and has none for Nikon's newest bodies. In our copy of such a
// file, the body takes the name of the one whose sensor it shares.
import { directoriesOf } from './tiffDirectories.ts';

const SENSOR_TWINS: Record<string, string> = {
  'NIKON Z5_2': 'NIKON Z f',
  'NIKON Z50_2': 'NIKON Z 50',
  'NIKON ZR': 'NIKON Z6_3',
};

/** Bytes that the buffer must have behind the file, since a twin's name may be longer. */
export const ROOM_FOR_NAME = 16;

const MODEL_TAG = 0x0110;

export function withNameOfSensorTwin(file: Uint8Array): Uint8Array {
  const [first] = directoriesOf(file);
  const entry = first?.findEntry(MODEL_TAG);
  if (!first || !entry) return file;
  const { isLittleEndian } = first;
  const bytes = Buffer.from(file.buffer, 0, file.length + ROOM_FOR_NAME);
  const view = new DataView(file.buffer);
  const start = view.getUint32(entry + 8, isLittleEndian);
  const length = Math.min(view.getUint32(entry + 4, isLittleEndian), 64);
  const model = bytes
    .toString('latin1', start, start + length)
    .replaceAll('\0', '')
    .trim();
  const twin = Object.hasOwn(SENSOR_TWINS, model) && SENSOR_TWINS[model];
  if (!twin) return file;

  bytes.write(`${twin}\0`, file.length, 'latin1');
  view.setUint32(entry + 4, twin.length + 1, isLittleEndian);
  view.setUint32(entry + 8, file.length, isLittleEndian);
  return new Uint8Array(file.buffer, 0, file.length + ROOM_FOR_NAME);
}
