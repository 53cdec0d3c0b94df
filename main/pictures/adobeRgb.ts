import { type Bytes, directoryOf, findExif, type Maker, numberOf, textOf } from '../containers/index.ts';

const INTEROPERABILITY = 0xa005;
const COLOUR_SPACE = 0xa001;

/** The tag by which makers mark Adobe RGB in their notes, and its value. */
const IN_MAKER_NOTES: Partial<Record<Maker, { tag: number; value: number }>> = {
  nikon: { tag: 0x001e, value: 2 },
  canon: { tag: 0x00b4, value: 2 },
  pentax: { tag: 0x0037, value: 1 },
};

/** Whether the camera was set to Adobe RGB. Its pictures are in these colours then, mostly without a profile. */
export function isInAdobeRgb(bytes: Bytes): boolean {
  const exif = findExif(bytes);
  if (!exif) return false;
  const { photo, makerNote } = exif;
  const rules = photo && directoryOf(photo, INTEROPERABILITY);
  if (rules && textOf(rules, 1) === 'R03') return true;
  if (photo && numberOf(photo, COLOUR_SPACE) === 2) return true;
  const own = makerNote && IN_MAKER_NOTES[makerNote.maker];
  return Boolean(own && makerNote.directory && numberOf(makerNote.directory, own.tag) === own.value);
}
