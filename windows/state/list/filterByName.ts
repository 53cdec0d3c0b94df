import type { FileEntry } from '../../../common/library/mediaFile.ts';
import { createNameMatcher } from '../../../common/library/namePattern.ts';
import { selectFiles } from './fileArrays.ts';

type Files = readonly FileEntry[];

/** The last pattern and its matches, for each list. */
const searches = new WeakMap<Files, { pattern: string; found: Files }>();

/** The files whose names match. A pattern that extends the last one searches only the last matches. */
export function filterByName(files: Files, text: string): Files {
  if (text === '') return files;
  const pattern = text.normalize();
  const last = searches.get(files) ?? { pattern: '', found: files };
  if (pattern === last.pattern) return last.found;

  const holdsPattern = createNameMatcher(pattern);
  const candidates = pattern.includes(last.pattern) ? last.found : files;
  const found = selectFiles(candidates, ({ fileName }) => holdsPattern(fileName));
  searches.set(files, { pattern, found });
  return found;
}
