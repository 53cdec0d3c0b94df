/** All that the page keeps on the phone. */
import { clamp } from 'es-toolkit';
import { parseRecordJson } from '../../common/base/json.ts';
import { listOf, stringField } from '../../common/base/record.ts';
import { type RemoteLibraryFilter, remoteFilterRecord } from '../../common/remote/filters.ts';
import { normalizeSortKey, REMOTE_ALL_FOLDERS } from '../../common/remote/library.ts';
import type { UnstoredMark } from '../marks/unstoredMarks.ts';

export const MAX_ZOOM = 5;

/** Where the browser refuses its storage, preferences last as long as the page. */
function preference<Value>(
  key: string,
  parse: (text: string | null) => Value,
  format: (value: Value) => string = String,
) {
  let unkept: Value | undefined;
  return {
    read(): Value {
      if (unkept !== undefined) return unkept;
      try {
        return parse(localStorage.getItem(key));
      } catch {
        return parse(null);
      }
    },
    write(value: Value): void {
      try {
        localStorage.setItem(key, format(value));
        unkept = undefined;
      } catch (error) {
        unkept = value;
        console.warn(`${key} is not kept:`, error);
      }
    },
  };
}

const bit = (isOn: boolean | null) => (isOn ? '1' : '0');

/** Ratings and labels beyond their range are taken for the nearest; the desktop would drop them. */
function parseFilters(text: string | null): RemoteLibraryFilter {
  const stored = parseRecordJson(text);
  const marks = (list: unknown) =>
    Array.isArray(list) ? list.map((item) => clamp(Math.trunc(Number(item)), 0, 5)) : [];
  return remoteFilterRecord.normalize({
    ...stored,
    ratings: marks(stored?.ratings),
    colorLabels: marks(stored?.colorLabels),
  });
}

const textList = listOf(stringField(), { dropsInvalid: true });

export const preferences = {
  folder: preference('kivoRemoteMobileFolderV1', (text) => text || REMOTE_ALL_FOLDERS),
  sort: preference('kivoRemoteSortV2', normalizeSortKey),
  gridSize: preference('kivoRemoteGridSizeV1', (text) => clamp(Math.trunc(Number(text ?? 1)) || 0, 0, 2)),
  expandedFolders: preference(
    'kivoRemoteExpandedFolders',
    (text) => textList.parse(JSON.parse(text ?? '[]')) ?? [],
    JSON.stringify,
  ),
  filters: preference('kivoRemoteFiltersV1', parseFilters, JSON.stringify),
  autoZoom: preference('kivoRemotePreviewAutoV1', (text) => text !== '0', bit),
  /** This and `defaultZoom` are null until they are chosen on this phone; the desktop's settings hold until then. */
  centerAf: preference('kivoRemotePreviewAfV1', (text) => (text === null ? null : text === '1'), bit),
  /** By which the desktop knows whose change is whose. */
  phoneId: preference('kivoRemotePhoneIdV1', (text) => text || String(Math.random())),
  /** Messages of this page, and of earlier ones that the phone has dropped. See `edit/unansweredMessages.ts`. */
  unanswered: preference(
    'kivoRemoteUnansweredV1',
    (text) => parseRecordJson(text) ?? {},
    (messages) => JSON.stringify(messages),
  ),
  /** Marks that the desktop has yet to store. See `marks/unstoredMarks.ts`. */
  unstoredMarks: preference(
    'kivoRemoteUnstoredMarksV1',
    (text): UnstoredMark[] => JSON.parse(text ?? '[]'),
    JSON.stringify,
  ),
  defaultZoom: preference('kivoRemotePreviewZoomV1', (text) =>
    text === null ? null : clamp(Number(text) || 2, 1, MAX_ZOOM),
  ),
};
