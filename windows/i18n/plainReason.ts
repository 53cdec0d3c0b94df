import type { RawFailureTexts } from './en/rawFailure.ts';
import { rawFailureTexts } from './rawFailureTexts.ts';

const REASONS: Readonly<Record<string, keyof RawFailureTexts>> = {
  ENOSPC: 'diskFull',
  EDQUOT: 'diskFull',
  EACCES: 'noAccess',
  EPERM: 'noAccess',
  EROFS: 'noAccess',
  ENAMETOOLONG: 'nameTooLong',
  ENOENT: 'notFound',
  ENOTDIR: 'notFound',
  EIO: 'diskFailed',
  ENODEV: 'diskFailed',
  ENXIO: 'diskFailed',
  EBUSY: 'inUse',
};

/** What the library database says instead. */
const LIBRARY_REASONS: Readonly<Record<string, keyof RawFailureTexts>> = {
  'database or disk is full': 'diskFull',
  'attempt to write a readonly database': 'noAccess',
  'disk I/O error': 'diskFailed',
  'database is locked': 'libraryInUse',
  'database disk image is malformed': 'libraryDamaged',
};

/** As in "Error: ENOENT: no such file or directory, open '/photos/1.jpg'". */
const SYSTEM_ERROR = /(?:\w*Error: )*\b(E[A-Z]+): [^,\n]+, \w+(?: ('[^\n]+'))?/g;

/** Says in the user's language what the system reports about files. All else in the message stays as it is. */
export function plainReason(message: string): string {
  const texts = rawFailureTexts();
  const libraryReason = LIBRARY_REASONS[message];
  if (libraryReason) return texts[libraryReason];
  return message.replace(SYSTEM_ERROR, (whole, code: string, paths?: string) => {
    const reason = REASONS[code];
    return reason
      ? [texts[reason], paths && `(${paths.slice(1, -1).replace("' -> '", ' → ')})`].filter(Boolean).join(' ')
      : whole;
  });
}
