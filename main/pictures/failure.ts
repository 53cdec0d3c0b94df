import type { PreviewFailure } from '../../common/library/preview.ts';

const TOO_LARGE = /too large|exceeds pixel limit|is greater than/i;
/** Other texts with "unsupported" are about files whose bytes make no sense. The marker 0xf7 begins a JPEG-LS. */
const UNKNOWN_KIND =
  /kind of TIFF is not supported|is not (configured|implemented)|has not been built in|unsupported (JPEG|feature|codec|marker type 0xf7)/i;

/** What a decoder's words mean for the file: a picture that is merely beyond us must not be called damaged. */
export function failureMeantBy(error: string): PreviewFailure {
  if (TOO_LARGE.test(error)) return 'tooLarge';
  return UNKNOWN_KIND.test(error) ? 'unsupported' : 'damaged';
}
