import { getExiftoolPath, readTags, type Tags } from './readTags.ts';

export interface LensMetadataProbe {
  status: 'resolved' | 'none' | 'unavailable' | 'failed';
  lensModel: string | null;
  lensMake: string | null;
  lensSerialNumber: string | null;
  /** The tag that names the lens. */
  source: string | null;
}

const WANTED = ['LensModel', 'LensType', 'LensID', 'Lens', 'LensMake', 'LensSerialNumber'];

/** The first of these that names a lens holds. */
const MODEL_TAGS = [
  /^ExifIFD:LensModel$/,
  /^(?!XMP|Composite|ExifIFD)[^:]+:(LensModel|LensType)$/,
  /^Composite:LensID$/,
  /^XMP-aux:Lens$/,
];

const NOTHING = { lensModel: null, lensMake: null, lensSerialNumber: null, source: null };

/** The lens as exiftool knows it. Never rejects. */
export async function readLensMetadataViaExiftool(filePath: string): Promise<LensMetadataProbe> {
  if (!getExiftoolPath()) return { status: 'unavailable', ...NOTHING };
  try {
    return lensIn(await readTags(filePath, WANTED));
  } catch (error) {
    console.warn('[lens-metadata] ExifTool lens probe failed:', error);
    return { status: 'failed', ...NOTHING };
  }
}

export function lensIn(tags: Tags): LensMetadataProbe {
  const present = Object.entries(tags).flatMap(([tag, value]) => {
    const text = String(value).trim();
    return hasValue(tag, text) ? [{ tag, text }] : [];
  });
  const find = (pattern: RegExp) => present.find(({ tag }) => pattern.test(tag));
  const model = MODEL_TAGS.map(find).find((found) => found !== undefined);
  const lensMake = find(/:LensMake$/)?.text ?? null;
  const lensSerialNumber = find(/:LensSerialNumber$/)?.text ?? null;
  return {
    status: model || lensMake || lensSerialNumber ? 'resolved' : 'none',
    lensModel: model?.text ?? null,
    lensMake,
    lensSerialNumber,
    source: model?.tag ?? null,
  };
}

function hasValue(tag: string, text: string): boolean {
  // Nikon's "G VR" and Sony's "E-Mount, other lens" are types, not names: a name has the focal length in it.
  if (tag.endsWith(':LensType') && !/\d/.test(text)) return false;
  return /\w/.test(text) && !/^unknown/i.test(text);
}
