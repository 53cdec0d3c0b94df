import { type DevelopedPart, developStrip, type StripOrder } from './developPart.ts';
import { loadLibrary } from './libraw.ts';
import { type UnpackOrder, unpackPieces } from './packedDng/unpack.ts';

/** What threads do side by side. */
export interface Work {
  unpackPieces(order: UnpackOrder): Promise<number>;
  developStrip(order: StripOrder): Promise<DevelopedPart | null>;
}

export const work: Work = {
  unpackPieces,
  async developStrip(order) {
    using library = await loadLibrary();
    return developStrip(library, order);
  },
};
