/*
 * Builds small imitations of camera files in memory and checks which previews and which
 * orientation are found in them. The well-formed ones go through a file on disk, so that the
 * repeated reading of missing parts is tested too. Broken and randomly damaged ones are passed as
 * buffers, where the search must come to an end, must not throw and must not report a range
 * outside the file.
 */
import assert from 'node:assert';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { makeTemporaryFolder } from '../../common/testing/temporaryFolder.ts';
import {
  box,
  bytes,
  data,
  type Entry,
  jpeg,
  long,
  segment,
  short,
  text,
  tiffWriter,
  uint,
} from '../../tests/support/madeUpFiles.ts';
import { bytesOf } from './bytes.ts';
import { inspectFile } from './cameraFile.ts';
import { findEmbeddedPreviews } from './embeddedPreviews.ts';

const folder = makeTemporaryFolder();

/** Padding that moves what follows out of reach of the first read. */
const FAR = Buffer.alloc(300_000);

/**
 * The maker note is a complete big-endian file inside a little-endian one, and the offsets in it
 * count from its own start. The smallest preview lies in that note, while the larger ones and the
 * directories that list them come after the padding, so a reader needs more than the first 128 KB.
 */
function nef(largest = jpeg(8256, 5504)): Buffer {
  const file = tiffWriter('II');
  const note = tiffWriter('MM');
  const small = jpeg(570, 375);
  const preview = note.directory([long(513, note.add(small)), long(514, small.length)]);
  const noteFile = note.file(note.directory([long(0x0011, preview)]));
  const photo = file.directory([data(0x927c, bytes('Nikon\0', 2, 0x11, 0, 0, noteFile))]);
  file.add(FAR);
  const jpegs = [largest, jpeg(1620, 1080)].map((each) =>
    file.directory([short(259, 6), long(513, file.add(each)), long(514, each.length)]),
  );
  // Sensor data with a strip of its own, which must not turn up among the previews.
  const sensor = file.directory([
    short(259, 34713),
    short(262, 32803),
    long(273, file.add(FAR)),
    long(279, 9),
  ]);
  const entries = [
    text(271, 'NIKON CORPORATION'),
    short(274, 8),
    long(330, ...jpegs, sensor),
    long(0x8769, photo),
  ];
  return file.file(file.directory(entries));
}

/** A preview in one strip, and sensor data that is a JPEG too, but a lossless one. */
function dng(order: 'II' | 'MM', magic: number): Buffer {
  const file = tiffWriter(order, magic);
  const strip = (picture: Buffer) => [short(259, 7), long(273, file.add(picture)), long(279, picture.length)];
  const preview = file.directory(strip(jpeg(1200, 800)));
  // The frame marker 0xc3 is above the progressive one, so this picture is refused although it is
  // the larger of the two.
  const sensor = file.directory(strip(jpeg(6000, 4000, { marker: 0xc3 })));
  return file.file(file.directory([short(274, 3), long(330, sensor, preview)]));
}

function orf(): Buffer {
  const file = tiffWriter('II', 0x4f52);
  const preview = jpeg(1600, 1200);
  // Offsets count from the start of the note, with its heading of 12 bytes.
  const settings = bytes(
    uint(2, 2, 'II'),
    entry(0x101, 12 + 18 + 30),
    entry(0x102, preview.length),
    uint(0, 4),
  );
  const directory = bytes(uint(1, 2, 'II'), entry(0x2020, 30), uint(0, 4));
  const note = bytes('OLYMPUS\0II', 3, 0, directory, settings, preview);
  const photo = file.directory([data(0x927c, note)]);
  return file.file(file.directory([text(271, 'OLYMPUS'), long(0x8769, photo)]));
}

const entry = (tag: number, value: number) =>
  bytes(uint(tag, 2, 'II'), uint(4, 2, 'II'), uint(1, 4, 'II'), uint(value, 4, 'II'));

/** Exif data with an orientation and a thumbnail. */
function exifSegment(orientation: number): Buffer {
  const exif = tiffWriter('MM');
  const thumbnail = jpeg(160, 120);
  const second = exif.directory([long(513, exif.add(thumbnail)), long(514, thumbnail.length)]);
  return segment(0xe1, 'Exif\0\0', exif.file(exif.directory([short(274, orientation)], second)));
}

function rw2(): Buffer {
  const file = tiffWriter('II', 0x55);
  // The outer directory states no orientation. The expected 6 and the thumbnail both come from the
  // Exif data inside the embedded JPEG.
  return file.file(file.directory([data(0x2e, jpeg(1920, 1440, { segments: exifSegment(6) }))]));
}

function raf(): Buffer {
  const picture = jpeg(1920, 1280, { segments: exifSegment(8) });
  // The picture starts at 92: the padded heading of 84 bytes, then 4 for the offset and 4 for the
  // length.
  return bytes('FUJIFILMCCD-RAW '.padEnd(84, '\0'), uint(92, 4), uint(picture.length, 4), picture);
}

function jpegWithPreview(): Buffer {
  const list = (offset: number, length: number) => {
    const tiff = tiffWriter('II');
    const pictures = [0, 99, 0, 0, 0, length, offset, 0].map((each) => uint(each, 4, 'II'));
    return segment(0xe2, 'MPF\0', tiff.file(tiff.directory([data(0xb002, bytes(...pictures))])));
  };
  const main = (offset: number, length: number) =>
    jpeg(8256, 5504, { segments: bytes(exifSegment(6), list(offset, length)) });
  const preview = jpeg(1920, 1280);
  // A first pass with zeros, only to measure. The numbers take four bytes each whatever their
  // value, so the second pass has the same length and the preview lands where the list says. Its
  // offset counts from just behind the MPF heading, not from the start of the file.
  const whole = main(0, 0);
  const listStart = whole.indexOf('MPF\0') + 4;
  return bytes(main(whole.length - listStart, preview.length), preview);
}

const CANON = Buffer.from('85c0b687820f11e08111f4ce462b6a48', 'hex');
const CANON_PREVIEW = Buffer.from('eaf42b5e1c984b88b9fbb7dc406e4d16', 'hex');

function cr3(): Buffer {
  const image = tiffWriter('II');
  const full = jpeg(5472, 3648);
  const [medium, small] = [jpeg(1620, 1080), jpeg(160, 120)];
  const kind = box('ftyp', 'crx ');
  const media = box('mdat', full);
  // The sample table describes one sample, the full picture. It starts behind the first box and
  // the 8 header bytes of the media box, so the media box has to stay second in the file.
  const samples = box(
    'stbl',
    box('stsz', uint(0, 4), uint(0, 4), uint(1, 4), uint(full.length, 4)),
    box('co64', uint(0, 4), uint(1, 4), uint(kind.length + 8, 8)),
  );
  const track = box('trak', box('mdia', box('hdlr', uint(0, 8), 'vide'), box('minf', samples)));
  const canon = box(
    'uuid',
    CANON,
    box('CMT1', image.file(image.directory([short(274, 6)]))),
    box('THMB', uint(0, 8), uint(small.length, 4), uint(0, 4), small),
  );
  const previewBox = box('PRVW', uint(0, 8), uint(0, 4), uint(medium.length, 4), medium);
  return bytes(kind, media, box('moov', canon, track), box('uuid', CANON_PREVIEW, uint(1, 8), previewBox));
}

function nev(): Buffer {
  const nikon = box('NCDT', box('NCHD', 'text'), box('NCTH', jpeg(160, 120)), box('NCVW', jpeg(1920, 1080)));
  return bytes(box('ftyp', 'niko'), box('mdat', FAR), box('moov', box('udta', nikon)));
}

/** The beginning of a stream of 650 x 426 pixels, with borders that are not shown. */
const HEVC = bytes(
  Buffer.from('0000000140010c01ffff0408000003009d0800000300005a959809', 'hex'),
  Buffer.from('00000001420101040800000300', 'hex'),
  Buffer.from('9d0800000300005ab0052201b1c93b65959a4932bc05a020', 'hex'),
);

// Sizes are expected by falling number of pixels: 650 x 426 is 276900, which puts the HEVC picture
// between 1620 x 1080 and 570 x 375. The CR3 that was cut off loses only its medium preview, whose
// bytes are the last in the file. Where no orientation is stated, 1 is expected.
it.each([
  ['NEF', nef(), 8, ['8256x5504', '1620x1080', '570x375']],
  ['NEF of an HLG capture', nef(HEVC), 8, ['1620x1080', '650x426 hevc', '570x375']],
  ['DNG', dng('MM', 42), 3, ['1200x800']],
  ['DNG with 64-bit offsets', dng('II', 43), 3, ['1200x800']],
  ['ORF', orf(), 1, ['1600x1200']],
  ['RW2', rw2(), 6, ['1920x1440', '160x120']],
  ['RAF', raf(), 8, ['1920x1280', '160x120']],
  ['CR3', cr3(), 6, ['5472x3648', '1620x1080', '160x120']],
  ['a CR3 that was cut off', cr3().subarray(0, -20), 6, ['5472x3648', '160x120']],
  ['NEV', nev(), 1, ['1920x1080', '160x120']],
  ['JPEG', jpegWithPreview(), 6, ['1920x1280', '160x120']],
  ['no camera file', Buffer.from('plain text'), 1, []],
  ['an empty file', Buffer.alloc(0), 1, []],
])('finds the previews and the orientation of %s', async (_, file, orientation, sizes) => {
  const path = join(folder, 'file');
  writeFileSync(path, file);
  const found = await inspectFile(path, findEmbeddedPreviews);
  assert(found);
  const described = found.previews.map(
    ({ width, height, format }) => `${width}x${height}${format === 'jpeg' ? '' : ` ${format}`}`,
  );
  expect(described).toEqual(sizes);
  expect(found.orientation).toBe(orientation);
  // A JPEG ends with the bytes ffd9, so finding them at the end of the range shows that offset and
  // length are exact. A bare HEVC stream has no such ending.
  for (const { offset, length, format } of found.previews) {
    if (format === 'jpeg') expect(file.toString('hex', offset + length - 2, offset + length)).toBe('ffd9');
  }
});

it('takes no other page of a document for a preview', () => {
  const file = tiffWriter('II');
  const page = (picture: Buffer, next = 0) =>
    file.directory([short(259, 6), long(513, file.add(picture)), long(514, picture.length)], next);
  // The inner page is written first, as the outer one needs its offset to point to it. It is the
  // larger picture, so it would lead the list if pages were followed.
  const scan = bytesOf(file.file(page(jpeg(800, 600), page(jpeg(2000, 1500)))));
  expect(findEmbeddedPreviews(scan, true).previews).toMatchObject([{ width: 800 }]);
});

// A folder may open like a file on some systems and fail only when it is read. Both failures have
// to end in null.
it('finds nothing in a file that is gone, or a folder', async () => {
  expect(await inspectFile(join(folder, 'gone.nef'), findEmbeddedPreviews)).toBeNull();
  expect(await inspectFile(folder, findEmbeddedPreviews)).toBeNull();
});

// The first directory stands at offset 8, so an 8 as the next or the listed directory points back
// to itself. In the broken box, a size of 1 announces a long size, which is 3 and so less than the
// 16 bytes of the header.
it.each([
  ['a directory that follows itself', directoryWith([], 8)],
  ['a directory that lists itself below', directoryWith([long(330, 8)])],
  ['more directories than any file has', directoryWith([long(330, ...Array(60_000).keys())])],
  ['a preview as long as the largest number', directoryWith([long(513, 8), long(514, 0xffffffff)])],
  ['a box that ends before it begins', bytes(box('ftyp'), uint(1, 4), 'moov', uint(3, 8), FAR)],
  ['fill bytes without end', bytes(0xff, 0xd8, Buffer.alloc(1_000_000, 0xff))],
])('gets over %s', (_, broken) => {
  expect(findEmbeddedPreviews(bytesOf(broken))).toEqual({ previews: [], orientation: 1 });
});

function directoryWith(entries: Entry[], next = 0): Buffer {
  const file = tiffWriter('II');
  return file.file(file.directory(entries, next));
}

it('survives damage of any kind', () => {
  // One sequence of numbers serves all the files, so another file or a different number of runs
  // changes the damage done to those that follow.
  const random = randomNumbers();
  for (const file of [nef(), dng('II', 43), orf(), rw2(), raf(), cr3(), nev(), jpegWithPreview()]) {
    for (let run = 0; run < 200; run++) {
      const damaged = damage(file, random);
      const { previews } = findEmbeddedPreviews(bytesOf(damaged));
      for (const { offset, length } of previews) expect(offset + length).toBeLessThanOrEqual(damaged.length);
    }
  }
});

/** Puts extreme numbers near both ends, where the structure stands, and cuts off some files. */
function damage(file: Buffer, random: (below: number) => number): Buffer {
  const extremes = [0, 1, 8, 0xffff, 0x7fffffff, 0xffffffff];
  // A copy, because the same file is damaged afresh in each of its 200 runs.
  const damaged = Buffer.from(file);
  for (let spot = 0; spot < 8; spot++) {
    // The distance stays below the length less 4, so the four bytes written fit in the file from
    // either end.
    const distance = random(Math.min(600, file.length - 4));
    const at = random(2) === 0 ? distance : file.length - 4 - distance;
    damaged.writeUInt32LE(extremes[random(extremes.length)] ?? 0, at);
  }
  // About one file in four is cut, possibly down to nothing.
  return random(4) === 0 ? damaged.subarray(0, random(file.length)) : damaged;
}

/** The same ones in every run. */
function randomNumbers() {
  let state = 1;
  return (below: number) => {
    // Math.imul keeps the low 32 bits exact, where a plain product would outgrow the precision of
    // a number. The shift to unsigned keeps the state, and so the remainder below, from going
    // negative.
    state = (Math.imul(state, 1103515245) + 12345) >>> 0;
    // The lowest bits of such a generator repeat after a few steps, so they are dropped before the
    // remainder is taken.
    return (state >>> 8) % below;
  };
}
