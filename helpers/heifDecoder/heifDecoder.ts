// A process of its own: it decodes the HEIF files that it is sent, one at a time, into TIFF files. A file that
// brings the library down ends this process and nothing else.
import { decode } from './decode.ts';
import { HeifError } from './libheif.ts';
import type { HeifAnswer, HeifQuestion } from './messages.ts';

process.on('message', (question: HeifQuestion) => process.send?.(answer(question)));
process.on('disconnect', () => process.exit());

function answer(question: HeifQuestion): HeifAnswer {
  try {
    return decode(question);
  } catch (error) {
    // Errors with a code are those of the file system. After any other the library may be damaged.
    if (error instanceof HeifError || (error instanceof Error && 'code' in error))
      return { ok: false, error: error.message };
    throw error;
  }
}
