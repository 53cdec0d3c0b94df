import type { FileEntry } from '../../../common/library/mediaFile.ts';
import { namePatternTest } from './namePattern.ts';
import { selectFiles } from './selectFiles.ts';

type Files = readonly FileEntry[];

/** What was last looked for in a list, and found. */
const searches = new WeakMap<Files, { pattern: string; found: Files }>();

/** The files whose names hold a pattern. One that is being typed is looked for among those found before. */
export function filesNamed(files: Files, text: string): Files {
  if (text === '') return files;
  const pattern = text.normalize();
  const last = searches.get(files) ?? { pattern: '', found: files };
  if (pattern === last.pattern) return last.found;

  const holdsPattern = namePatternTest(pattern);
  const candidates = pattern.includes(last.pattern) ? last.found : files;
  const found = selectFiles(candidates, ({ fileName }) => holdsPattern(fileName));
  searches.set(files, { pattern, found });
  return found;
}
