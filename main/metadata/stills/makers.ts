/*
 * Picks the reader that fits the maker of a picture's own note and hands it the note's directory
 * along with the whole Exif data, so that a reader can also look outside the note.
 */
import { type CameraMaker, isCameraMaker } from '../../../common/metadata/cameraMakers.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import type { Directory, Exif } from '../../containers/index.ts';
import { readCanon } from './canon.ts';
import { readFujifilm } from './fujifilm.ts';
import { readNikon } from './nikon.ts';
import { readOlympus } from './olympus.ts';
import { readLeica, readPanasonic } from './panasonic.ts';
import { readPentax } from './pentax.ts';
import { readSony } from './sony.ts';

/**
 * The Record type demands an entry for each CameraMaker; null marks one that is known but has no
 * reader.
 */
const READERS: Record<CameraMaker, ((note: Directory, exif: Exif) => FileMetadata) | null> = {
  canon: readCanon,
  fujifilm: readFujifilm,
  leica: readLeica,
  nikon: readNikon,
  olympus: readOlympus,
  panasonic: readPanasonic,
  pentax: readPentax,
  ricoh: null,
  sony: readSony,
};

/** The values that only the maker's own tags hold, or that are more exact there. */
export function readMakerNote(exif: Exif): FileMetadata {
  const note = exif.makerNote;
  // The guard must come before the lookup, since it narrows the maker to a key of READERS.
  const read = note && isCameraMaker(note.maker) && READERS[note.maker];
  // A missing note, an unknown maker, a null entry or a note without a directory all end in an
  // empty record.
  return note?.directory && read ? read(note.directory, exif) : {};
}
