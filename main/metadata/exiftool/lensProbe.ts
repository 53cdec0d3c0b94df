import { isLensRange, soundLensName } from '../lensName.ts';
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

/** The tags that can name a lens, in the order in which they are trusted. */
const MODEL_TAGS = [
  /^ExifIFD:LensModel$/,
  /^(?!XMP|Composite|ExifIFD)[^:]+:(LensModel|LensType)$/,
  /^Composite:LensID$/,
  /^XMP-aux:Lens$/,
];

/** As "Sigma or Tamron Lens (3 44)". */
const SEVERAL = / or /;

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
    return /\w/.test(text) && !/^unknown/i.test(text) ? [{ tag, text }] : [];
  });
  const find = (pattern: RegExp) => present.find(({ tag }) => pattern.test(tag));
  const models = MODEL_TAGS.flatMap((pattern) =>
    present.flatMap(({ tag, text }) => {
      const name = pattern.test(tag) && nameIn(tag, text);
      return name ? [{ tag, text: name }] : [];
    }),
  );
  const names = models.filter(({ text }) => !isLensRange(text));
  // Where several lenses share a number, the later tags name those that fit the picture.
  const model = names.find(({ text }) => !SEVERAL.test(text)) ?? names.at(-1) ?? models[0];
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

function nameIn(tag: string, text: string): string | null {
  // Nikon's "G VR", Sony's "E-Mount, other lens" and "K or M Lens" are types: a name has the focal length in it.
  const isLookedUp = /:Lens(Type|ID)$/.test(tag);
  const focalLength = SEVERAL.test(text) ? /\d ?mm/ : /\d ?mm|\d\d/;
  return isLookedUp && !focalLength.test(text) ? null : soundLensName(text);
}
