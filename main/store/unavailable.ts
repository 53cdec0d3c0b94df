type UnavailableReason = 'damaged' | 'not-writable' | 'disk-full' | 'in-use' | 'failed';

const wording: Record<UnavailableReason, string> = {
  damaged: 'The library database is damaged.',
  'not-writable': 'The library database or its folder can not be read or written.',
  'disk-full': 'There is no room left on the disk that holds the library database.',
  'in-use': 'The library database is in use by another program.',
  failed: 'The library database could not be opened.',
};

/** The library can't be opened. The message can be shown to the user; what the file holds is as it was. */
export class LibraryUnavailable extends Error {
  readonly reason: UnavailableReason;
  readonly path: string;

  constructor(reason: UnavailableReason, path: string, cause?: unknown) {
    const detail = reason === 'failed' && cause instanceof Error ? ` ${cause.message}` : '';
    super(wording[reason] + detail, { cause });
    this.name = 'LibraryUnavailable';
    this.reason = reason;
    this.path = path;
  }
}

/**
 * Reasons by the names of SQLite's results, and by the system's errors for files and folders. On a read-only disk, a
 * folder that can't be made is reported as missing ("ENOENT").
 */
const reasons: readonly [code: RegExp, reason: UnavailableReason][] = [
  [/^SQLITE_(CORRUPT|NOTADB)/, 'damaged'],
  [
    /^SQLITE_(READONLY|CANTOPEN|PERM|IOERR)|^(EACCES|EPERM|EROFS|ENOENT|EEXIST|ENOTDIR|EISDIR)$/,
    'not-writable',
  ],
  [/^SQLITE_FULL|^(ENOSPC|EDQUOT)$/, 'disk-full'],
  [/^SQLITE_(BUSY|LOCKED)|^EBUSY$/, 'in-use'],
];

export function reasonOf(error: unknown): UnavailableReason {
  const code = error instanceof Error && 'code' in error ? String(error.code) : '';
  return reasons.find(([pattern]) => pattern.test(code))?.[1] ?? 'failed';
}
