// Files of real cameras are too large for the repository. They lie beside it, and tests skip where they are absent.
import path from 'node:path';

const shared = path.resolve(import.meta.dirname, '../../../shared');

/** A file or folder in ../shared/media; without arguments, that folder itself. */
export const sampleMedia = (...segments: string[]) => path.join(shared, 'media', ...segments);

/** The same for ../shared/more-media. */
export const moreSampleMedia = (...segments: string[]) => path.join(shared, 'more-media', ...segments);
