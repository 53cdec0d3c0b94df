import { uniq } from 'es-toolkit';

/** Files that the user has put together; lists show the top one. A file belongs to one stack at most. */
export interface MediaStack {
  stackId: string;
  topFilePath: string;
  /** Display paths, at least two, in the user's order. */
  filePaths: string[];
  createdAt: number;
  updatedAt: number;
}

/** The stack with each file once and one of them on top. Null when fewer than two files are left. */
export function normalizeMediaStack(
  stack: Omit<MediaStack, 'topFilePath'> & { topFilePath: string | null },
): MediaStack | null {
  const filePaths = uniq(stack.filePaths).filter(Boolean);
  const [first, second] = filePaths;
  if (first === undefined || second === undefined) return null;
  const topFilePath = filePaths.find((filePath) => filePath === stack.topFilePath) ?? first;
  return { ...stack, filePaths, topFilePath };
}

/** The user's choices for a stack that the windows form by themselves. */
export interface AutoStackOverride {
  autoStackKey: string;
  topFilePath: string | null;
  /** Whether the user has dissolved the stack. */
  ignored: boolean;
  updatedAt: number;
}

/**
 * Answers the key that an automatic stack has after files were moved. The key contains a path: that of the photo whose
 * edit variants are stacked, or of the folder in which a burst lies.
 */
export function movedAutoStackKey(key: string, newPathOf: (path: string) => string): string {
  const parts =
    /^(edit-variant\|)(.*)()$/s.exec(key) ??
    // After the folder come the camera, the burst's number and its time.
    /^(nikon-z-burst\|)(.*)((?:\|[^|]*){3})$/s.exec(key);
  if (!parts) return key;
  const [, kind = '', place = '', rest = ''] = parts;
  return kind + newPathOf(place) + rest;
}
