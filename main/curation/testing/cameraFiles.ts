// For tests: files that hold nothing but what tells of their origin.

/** What a file tells of where it comes from. */
export interface Origin {
  model?: string;
  software?: string;
  taken?: string;
  changed?: string;
  makerNote?: string;
}

/** Exif data as a TIFF file, which is also how most RAW files begin. */
export function exifOf({
  model = 'X-T3',
  software,
  taken = '2024:05:03 09:15:02',
  changed = taken,
  makerNote,
}: Origin) {
  const directory = (tags: [tag: number, text: string | number | undefined][], offset: number) => {
    const present = tags.filter(([, text]) => text !== undefined);
    const head = Buffer.alloc(2 + 12 * present.length + 4);
    const texts: Buffer[] = [];
    let end = offset + head.length;
    head.writeUInt16LE(present.length);
    present.forEach(([tag, value], index) => {
      const at = 2 + 12 * index;
      const text = Buffer.from(`${value}\0\0\0\0\0`);
      head.writeUInt16LE(tag, at);
      head.writeUInt16LE(typeof value === 'number' ? 4 : 2, at + 2);
      head.writeUInt32LE(typeof value === 'number' ? 1 : text.length, at + 4);
      head.writeUInt32LE(typeof value === 'number' ? value : end, at + 8);
      if (typeof value === 'number') return;
      texts.push(text);
      end += text.length;
    });
    return Buffer.concat([head, ...texts]);
  };
  const photo = directory(
    [
      [0x9003, taken],
      [0x927c, makerNote],
    ],
    8,
  );
  const image = directory(
    [
      [0x0110, model],
      [0x0131, software],
      [0x0132, changed],
      [0x8769, 8],
    ],
    8 + photo.length,
  );
  const start = Buffer.from('II*\0....');
  start.writeUInt32LE(8 + photo.length, 4);
  return Buffer.concat([start, photo, image]);
}

export function jpegOf(origin: Origin): Buffer {
  const exif = Buffer.concat([Buffer.from('Exif\0\0'), exifOf(origin)]);
  const head = Buffer.from([0xff, 0xd8, 0xff, 0xe1, 0, 0]);
  head.writeUInt16BE(exif.length + 2, 4);
  return Buffer.concat([head, exif, Buffer.from([0xff, 0xd9])]);
}

/** The head of a clip that was begun at a time, in milliseconds since 1970. */
export function clipOf(begunAt: number): Buffer {
  const box = (type: string, content: Buffer) => {
    const head = Buffer.from(`....${type}`);
    head.writeUInt32BE(head.length + content.length);
    return Buffer.concat([head, content]);
  };
  const header = Buffer.alloc(100);
  // The times of clips count from 1904.
  header.writeUInt32BE(begunAt / 1000 + 2_082_844_800, 4);
  return Buffer.concat([box('ftyp', Buffer.from('isom')), box('moov', box('mvhd', header))]);
}
