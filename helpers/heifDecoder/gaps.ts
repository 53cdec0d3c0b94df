// Finds out whether parts of a picture are missing, which the library leaves green or fills up from what is beside them.
import { range } from 'es-toolkit';
import { attempt, ERROR_RECORD_BYTES, library, memory, numberAt } from './libheif.ts';

/** What the library warns of when a tile is damaged, or cut off. Other warnings are about pictures that are whole. */
const GAP_WARNINGS = [0, 100];

const fourLetters = (name: string) => Buffer.from(name).readUInt32BE();
const [HEVC, MADE_FROM] = [fourLetters('hvc1'), fourLetters('dimg')];
/**
 * So many equal bytes in a row are a lost sector: HEVC data never have as many. This is half of the smallest piece that
 * a failing card or a broken copy leaves empty, since the piece may lie in two tiles.
 */
const MIN_RUN = 256;

export function hasGaps(context: number, handle: number, image: number): boolean {
  const picture = library._heif_image_handle_get_item_id(handle);
  return (
    hasGapWarning(image) || [picture, ...tilesOf(context, picture)].some((id) => hasLostSector(context, id))
  );
}

function hasGapWarning(image: number): boolean {
  const count = library._heif_image_get_decoding_warnings(image, 0, 0, 0);
  const warnings = library._malloc(count * ERROR_RECORD_BYTES);
  library._heif_image_get_decoding_warnings(image, 0, warnings, count);
  const kinds = range(count).map((index) => numberAt(warnings + index * ERROR_RECORD_BYTES + 4));
  library._free(warnings);
  return kinds.some((kind) => GAP_WARNINGS.includes(kind));
}

function tilesOf(context: number, picture: number): number[] {
  const results = library._malloc(8);
  const tiles: number[] = [];
  for (let index = 0; ; index++) {
    const count = library._heif_context_get_item_references(context, picture, index, results, results + 4);
    if (count === 0) break;
    const list = numberAt(results + 4);
    if (numberAt(results) === MADE_FROM) tiles.push(...range(count).map((each) => numberAt(list + 4 * each)));
    library._heif_release_item_references(context, results + 4);
  }
  library._free(results);
  return tiles;
}

/** Inside of a tile, the library takes a lost sector for picture. */
function hasLostSector(context: number, item: number): boolean {
  if (library._heif_item_get_item_type(context, item) !== HEVC) return false;
  const results = library._malloc(8);
  attempt((error) => library._heif_item_get_item_data(error, context, item, 0, results, results + 4));
  const address = numberAt(results);
  const isLost = hasRun(memory.bytes().subarray(address, address + numberAt(results + 4)));
  library._heif_release_item_data(context, results);
  library._free(results);
  return isLost;
}

function hasRun(data: Uint8Array): boolean {
  let start = 0;
  return data.some((byte, at) => {
    if (byte !== data[start]) start = at;
    return at - start >= MIN_RUN;
  });
}
