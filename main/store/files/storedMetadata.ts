import { parseJson } from '../../../common/base/json.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';

/** The record that a cache row holds as text; null when it holds none or the text is damaged. */
export function parseStoredMetadata(text: string | null | undefined): FileMetadata | null {
  const value = parseJson(text);
  return typeof value === 'object' && !Array.isArray(value) ? value : null;
}
