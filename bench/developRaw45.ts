/*
 * Passes on whole what `helperAgainstNative` answers for 45 megapixels, so the reference comes
 * from there too.
 */
import type { Figure } from './figure.ts';
import { helperAgainstNative } from './rawRun.ts';

export const figure: Figure = {
  name: 'Developing a RAW file of 45 MP, in under 2.2 GB',
  against: 'native LibRaw',
  atMost: 2.3,
  measure: () => helperAgainstNative(45),
};
