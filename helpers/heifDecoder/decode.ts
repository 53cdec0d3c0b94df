/*
 * Turns the main picture of a HEIF file into a TIFF by way of libheif, whose memory is managed by
 * hand. The file's bytes are copied into that memory, a context reads them there, and a handle
 * leads to the decoded image. Its pixels are then flattened, reduced, spread and turned as needed
 * before they are written. Whatever was taken from the library is given back at the end, also
 * after an error.
 */
import { readFileSync, statSync } from 'node:fs';
import { describe } from './describe.ts';
import { hasGaps } from './gaps.ts';
import { answerOf, attempt, HeifError, library, memory, numberAt } from './libheif.ts';
import type { HeifAnswer, HeifQuestion } from './messages.ts';
import { laidOnWhite, type Picture, scaleDown, spreadTo16Bits, turned } from './picture.ts';
import { writeTiff } from './tiff.ts';

// Values of the library's enumerations.
const RGB = 1;
const INTERLEAVED = 10;
const CHROMA = { 8: { rgb: 10, rgba: 11 }, 16: { rgb: 14, rgba: 15 } };

/** The library can use 2 GiB in all. */
const MAX_FILE_BYTES = 512 * 2 ** 20;

/** Decodes the main picture of a file, turned as the file asks, and white where it is transparent. */
export function decode({ source, target, depth, orientation, longEdge }: HeifQuestion): HeifAnswer {
  // Checked before the file is read, so that an oversized one takes up no memory.
  if (statSync(source).size > MAX_FILE_BYTES) throw new HeifError('The file is too large');
  const file = readFileSync(source);
  const fileAddress = library._malloc(file.length);
  // The view is fetched after the allocation, which may have grown the memory and made older views
  // useless.
  memory.bytes().set(file, fileAddress);
  const context = library._heif_context_alloc();
  // 0 means not obtained yet; the cleanup skips it.
  let handle = 0;
  let image = 0;
  try {
    attempt((error) =>
      library._heif_context_read_from_memory_without_copy(error, context, fileAddress, file.length, 0),
    );
    handle = answerOf((error, answer) =>
      library._heif_context_get_primary_image_handle(error, context, answer),
    );
    const { iccProfile, appliedOrientation, isHLG } = describe(context, handle);
    const isTransparent = library._heif_image_handle_has_alpha_channel(handle) !== 0;
    const chroma = CHROMA[depth][isTransparent ? 'rgba' : 'rgb'];
    image = answerOf((error, answer) => library._heif_decode_image(error, handle, answer, RGB, chroma, 0));
    // The bits in use, which can be fewer than the sample holds: with 10 bits in 16-bit samples,
    // white is 1023.
    const bits = library._heif_image_get_bits_per_pixel_range(image, INTERLEAVED);

    // The pixels are a view that lasts only until the library's memory grows. So the bits are
    // asked for before, and hasGaps is called only when the TIFF is written.
    let picture = pixelsOf(image, depth, isTransparent ? 4 : 3);
    if (isTransparent) picture = laidOnWhite(picture, 2 ** bits - 1);
    // Rounded down to a whole factor: 4032 pixels for a long edge of 1000 give 4. Without a long
    // edge the division by Infinity gives 0, and nothing is scaled.
    const factor = Math.floor(Math.max(picture.width, picture.height) / (longEdge ?? Infinity));
    if (factor > 1) picture = scaleDown(picture, factor);
    // Works in place, and after the blending, whose white is in the unspread range.
    if (depth === 16) spreadTo16Bits(picture, bits);
    if (orientation > 1) picture = turned(picture, orientation);
    writeTiff(target, picture, iccProfile);
    const { width, height } = picture;
    return {
      ok: true,
      width,
      height,
      isHLG,
      hasGaps: hasGaps(context, handle, image),
      appliedOrientation: orientation > 1 ? orientation : appliedOrientation,
    };
  } finally {
    // The file's bytes go last, because the context uses them without a copy.
    if (image) library._heif_image_release(image);
    if (handle) library._heif_image_handle_release(handle);
    library._heif_context_free(context);
    library._free(fileAddress);
  }
}

/** A view of the library's memory, which is gone when the library next needs more of it. */
function pixelsOf(image: number, depth: 8 | 16, channels: 3 | 4): Picture {
  const width = library._heif_image_get_width(image, INTERLEAVED);
  const height = library._heif_image_get_height(image, INTERLEAVED);
  const strideAddress = library._malloc(4);
  const start = library._heif_image_get_plane_readonly(image, INTERLEAVED, strideAddress);
  const stride = numberAt(strideAddress);
  library._free(strideAddress);

  const rowBytes = width * channels * (depth / 8);
  const bytes = memory.bytes();
  // Closes the padding between rows, as the samples must lie without gaps. Going from the top,
  // each row moves towards the start, over bytes that are no longer needed. Row 0 is in place
  // already.
  for (let row = 1; row < height && stride > rowBytes; row++)
    bytes.copyWithin(start + row * rowBytes, start + row * stride, start + row * stride + rowBytes);

  const Samples = depth === 8 ? Uint8Array : Uint16Array;
  return { width, height, samples: new Samples(bytes.buffer, start, width * height * channels) };
}
