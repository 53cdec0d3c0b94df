// What a file says about its picture besides the pixels.
import { profileOf } from './iccProfile.ts';
import { answerOf, attempt, HeifError, library, memory, numberAt } from './libheif.ts';

const HLG = 18;

export function describe(context: number, handle: number) {
  const { primaries, transfer } = colourNumbers(handle);
  return {
    /** The file's own, or one made from the numbers that it gives instead. Empty for sRGB. */
    iccProfile: ownProfile(handle) ?? profileOf(primaries, transfer),
    isHLG: transfer === HLG,
    appliedOrientation: appliedOrientation(context, handle),
  };
}

function ownProfile(handle: number): Uint8Array | null {
  const length = library._heif_image_handle_get_raw_color_profile_size(handle);
  if (length === 0) return null;
  const address = library._malloc(length);
  attempt((error) => library._heif_image_handle_get_raw_color_profile(error, handle, address));
  const profile = memory.bytes().slice(address, address + length);
  library._free(address);
  return profile;
}

function colourNumbers(handle: number): { primaries: number; transfer: number } {
  try {
    const numbers = answerOf((error, answer) =>
      library._heif_image_handle_get_nclx_color_profile(error, handle, answer),
    );
    const found = { primaries: numberAt(numbers + 4), transfer: numberAt(numbers + 8) };
    library._heif_nclx_color_profile_free(numbers);
    return found;
  } catch (error) {
    // The file gives none.
    if (error instanceof HeifError) return { primaries: 0, transfer: 0 };
    throw error;
  }
}

/** The turns and mirrorings that the file asks for, which the library has carried out, as one EXIF orientation. */
function appliedOrientation(context: number, handle: number): number {
  const item = library._heif_image_handle_get_item_id(handle);
  const most = 8;
  const list = library._malloc(4 * most);
  const count = library._heif_item_get_transformation_properties(context, item, list, most);
  let orientation = 1;
  for (let index = 0; index < count; index++) {
    const property = numberAt(list + 4 * index);
    orientation = library._heif_orientation_concat(orientation, orientationOf(context, item, property));
  }
  library._free(list);
  return orientation;
}

function orientationOf(context: number, item: number, property: number): number {
  // Degrees to the left, and the axis of a mirroring. Both are -1 for a property of another kind, such as a crop.
  const turn = library._heif_item_get_property_transform_rotation_ccw(context, item, property);
  const mirrored = library._heif_item_get_property_transform_mirror(context, item, property);
  return { 90: 8, 180: 3, 270: 6 }[turn] ?? { 0: 4, 1: 2 }[mirrored] ?? 1;
}
