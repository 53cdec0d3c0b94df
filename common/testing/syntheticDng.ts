// Bayer DNG files of any size, whose picture is known.

type Rgb = readonly [red: number, green: number, blue: number];
/** Linear sRGB at a place of the sensor; x and y run from 0 to 1, and 1 is the white level of green. */
type Scene = (x: number, y: number) => Rgb;

export interface DngOptions {
  width: number;
  height: number;
  orientation?: number;
  make?: string;
  model?: string;
  scene?: Scene;
  /** A JPEG to embed. */
  preview?: Uint8Array;
  /** The share of its white level at which the sensor clips. */
  clipsAt?: number;
  /** The value of a sample without any light. */
  blackLevel?: number;
  /** The camera's own crop, in pixels. */
  crop?: { x: number; y: number; w: number; h: number };
}

/** Red and green above, blue and grey below. */
const quadrants: Scene = (x, y) => {
  if (y < 0.5) return x < 0.5 ? [0.5, 0.02, 0.02] : [0.02, 0.5, 0.02];
  return x < 0.5 ? [0.02, 0.02, 0.5] : [0.18, 0.18, 0.18];
};

const WHITE_LEVEL = 16383;
/** The camera sees sRGB, red and blue more weakly, as real sensors do. */
const SENSITIVITY: Rgb = [0.5, 1, 0.625];
const XYZ_TO_SRGB = [3.2406, -1.5372, -0.4986, -0.9689, 1.8758, 0.0415, 0.0557, -0.204, 1.057];

const [BYTE, TEXT, SHORT, LONG, FRACTION, SIGNED_FRACTION] = [1, 2, 3, 4, 5, 10];
type Entry = [tag: number, type: number, values: readonly number[]];

const PIXELS_AT = 8;

export function syntheticDng(options: DngOptions): Buffer {
  const { width, height, orientation = 1, make = 'Kivo', model = 'Test Camera', crop } = options;
  const pixels = sensorData(options);
  const preview = options.preview ?? new Uint8Array();
  const previewAt = PIXELS_AT + pixels.length;
  const text = (value: string) => [...Buffer.from(`${value}\0`)];
  const entries: Entry[] = [
    [254, LONG, [0]],
    [256, LONG, [width]],
    [257, LONG, [height]],
    [258, SHORT, [16]],
    [259, SHORT, [1]], // not compressed
    [262, SHORT, [32803]], // colour filter array
    [271, TEXT, text(make)],
    [272, TEXT, text(model)],
    [273, LONG, [PIXELS_AT]],
    [274, SHORT, [orientation]],
    [277, SHORT, [1]],
    [278, LONG, [height]],
    [279, LONG, [pixels.length]],
    [33421, SHORT, [2, 2]],
    [33422, BYTE, [0, 1, 1, 2]], // red, green, green, blue
    [50706, BYTE, [1, 4, 0, 0]], // DNG version
    [50714, LONG, [options.blackLevel ?? 0]],
    [50717, LONG, [WHITE_LEVEL]],
    [
      50721,
      SIGNED_FRACTION,
      XYZ_TO_SRGB.map((value, index) => value * (SENSITIVITY[Math.floor(index / 3)] ?? 1)),
    ],
    [50728, FRACTION, SENSITIVITY], // as-shot neutral
    [50778, SHORT, [21]], // D65
  ];
  if (crop) entries.push([50719, LONG, [crop.x, crop.y]], [50720, LONG, [crop.w, crop.h]]);

  // The preview has a directory of its own, between the preview and the main directory.
  const previewDirectoryAt = previewAt + preview.length;
  const previewEntries: Entry[] = [
    [254, LONG, [1]],
    [513, LONG, [previewAt]],
    [514, LONG, [preview.length]],
  ];
  const previewDirectory = directoryOf(previewEntries, previewDirectoryAt);
  if (preview.length > 0) entries.push([330, LONG, [previewDirectoryAt]]);

  const directoryAt = previewDirectoryAt + previewDirectory.length;
  const header = Buffer.from('II*\0\0\0\0\0', 'latin1');
  header.writeUInt32LE(directoryAt, 4);
  return Buffer.concat([header, pixels, preview, previewDirectory, directoryOf(entries, directoryAt)]);
}

function sensorData(options: DngOptions): Uint8Array {
  const { width, height, scene = quadrants, clipsAt = 1, blackLevel = 0 } = options;
  const samples = new Uint16Array(width * height);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const colour = (x % 2) + (y % 2);
      const light = (scene(x / width, y / height)[colour] ?? 0) * (SENSITIVITY[colour] ?? 1);
      samples[y * width + x] = Math.round(blackLevel + Math.min(clipsAt, light) * (WHITE_LEVEL - blackLevel));
    }
  }
  return new Uint8Array(samples.buffer);
}

/** A TIFF directory, followed by the values that don't fit into its entries. */
function directoryOf(entries: Entry[], offset: number): Buffer {
  const table = Buffer.alloc(2 + 12 * entries.length + 4);
  const parts: Buffer[] = [table];
  let end = offset + table.length;
  table.writeUInt16LE(entries.length);
  for (const [index, [tag, type, values]] of entries.toSorted(([a], [b]) => a - b).entries()) {
    const at = 2 + 12 * index;
    const bytes = encoded(type, values);
    table.writeUInt16LE(tag, at);
    table.writeUInt16LE(type, at + 2);
    table.writeUInt32LE(values.length, at + 4);
    if (bytes.length <= 4) table.set(bytes, at + 8);
    else {
      table.writeUInt32LE(end, at + 8);
      parts.push(bytes);
      end += bytes.length;
    }
  }
  return Buffer.concat(parts);
}

function encoded(type: number, values: readonly number[]): Buffer {
  if (type === BYTE || type === TEXT) return Buffer.from(values);
  if (type === SHORT) return Buffer.from(Uint16Array.from(values).buffer);
  const words = type === LONG ? values : values.flatMap((value) => [Math.round(value * 10_000), 10_000]);
  return Buffer.from(Int32Array.from(words).buffer);
}
