import { findKey } from 'es-toolkit';

/** The makers of cameras with interchangeable lenses, and the words by which files name them. */
const MAKERS = {
  canon: /canon/i,
  fujifilm: /fuji/i,
  leica: /leica/i,
  nikon: /nikon/i,
  olympus: /olympus|om digital|om system/i,
  panasonic: /panasonic/i,
  pentax: /pentax/i,
  ricoh: /ricoh/i,
  sony: /sony/i,
};

/** What most makers write, each in its own way, is read through a table with an entry for every one of them. */
export type CameraMaker = keyof typeof MAKERS;

export const isCameraMaker = (name: string): name is CameraMaker => name in MAKERS;

/** Null for a phone, a scanner or any other maker. */
export const cameraMakerOf = (cameraMake: string | null | undefined): CameraMaker | null =>
  findKey(MAKERS, (words) => words.test(cameraMake ?? '')) ?? null;
