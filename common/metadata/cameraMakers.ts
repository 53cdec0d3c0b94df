import { findKey } from 'es-toolkit';

/**
 * The makers of cameras with interchangeable lenses, and the words by which files name them. The first whose words a
 * name contains is its maker.
 */
const MAKERS = {
  sony: /sony/i,
  fujifilm: /fuji/i,
  panasonic: /panasonic/i,
  leica: /leica/i,
  canon: /canon/i,
  olympus: /olympus|om digital|om system/i,
  pentax: /pentax/i,
  ricoh: /ricoh/i,
  nikon: /nikon/i,
};

/** Tables of what differs between makers have these keys, so the type check finds a maker that is missing. */
export type CameraMaker = keyof typeof MAKERS;

export const isCameraMaker = (name: string): name is CameraMaker => name in MAKERS;

/** The maker of a camera, by the name that a file gives for it. Null for phones, scanners and all other makers. */
export const cameraMakerOf = (cameraMake: string | null | undefined): CameraMaker | null =>
  findKey(MAKERS, (words) => words.test(cameraMake ?? '')) ?? null;
