import type { Size } from '../../common/base/size.ts';
import type { ByteRange, Bytes } from './bytes.ts';
import { type Directory, directoryOf, firstDirectory } from './tiff.ts';

/** What a RAF says about its sensor data, besides the Exif data in its JPEG. */
interface RafParts {
  /** The picture as the camera crops it. */
  size: Size | null;
  /** Bit depth and lens corrections; null for older cameras. */
  sensor: Directory | null;
}

/** Where the header keeps the offsets of the camera's settings and of the sensor data. Their lengths follow. */
const SETTINGS = 92;
const SENSOR = 100;

const CROPPED_SIZE = 0x111;
const SENSOR_DIRECTORY = 0xf000;
/** More than any camera writes. */
const MAX_SETTINGS = 256;

export function rafParts(bytes: Bytes): RafParts {
  const sensorOffset = sensorDataOfRaf(bytes)?.offset;
  const outer = sensorOffset ? firstDirectory(bytes, sensorOffset) : null;
  return { size: readSize(bytes), sensor: outer && directoryOf(outer, SENSOR_DIRECTORY) };
}

export function sensorDataOfRaf(bytes: Bytes): ByteRange | null {
  const pointer = bytes.at(SENSOR, 8);
  return pointer && { offset: pointer.readUInt32BE(0), length: pointer.readUInt32BE(4) };
}

/** The settings stand one after another, each with its number and its length before it. */
function readSize(bytes: Bytes): RafParts['size'] {
  const start = bytes.at(SETTINGS, 4)?.readUInt32BE();
  const count = start && bytes.at(start, 4)?.readUInt32BE();
  if (!start || !count || count > MAX_SETTINGS) return null;
  let offset = start + 4;
  for (let index = 0; index < count; index++) {
    const setting = bytes.at(offset, 8);
    if (!setting) return null;
    if (setting.readUInt16BE(0) === CROPPED_SIZE) {
      return { width: setting.readUInt16BE(6), height: setting.readUInt16BE(4) };
    }
    offset += 4 + setting.readUInt16BE(2);
  }
  return null;
}
