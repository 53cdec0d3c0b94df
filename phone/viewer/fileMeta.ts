import { omit, pick } from 'es-toolkit';
import type { RemoteFileMeta } from '../../common/remote/library.ts';
import { noteChanges, syncRemoteFileState } from '../library/libraryState.ts';
import { unstored } from '../marks/unstoredMarks.ts';
import { screen } from '../page/screen.ts';
import { createState, update } from '../page/state.ts';
import { createNewestRequest, getJson } from '../server/requests.ts';

/** Of the shown photo. The overlay stays on from one photo to the next. */
export const fileMeta = createState<{ meta: RemoteFileMeta | null; isOverlayOn: boolean }>({
  meta: null,
  isOverlayOn: false,
});

const metaRequest = createNewestRequest();

export const forgetFileMeta = () => update(fileMeta, { meta: null });

/** Brings the photo's stored marks too. Without an answer, the viewer makes do with what the list has told. */
export async function loadSelectedFileMeta(): Promise<void> {
  const { file } = screen;
  if (!file) return;
  const signal = metaRequest.begin();
  const withChanges = noteChanges();
  try {
    const question = { fileId: file.id, signal, failure: 'The metadata was refused' };
    const meta = await getJson('/api/file-meta/', question);
    update(fileMeta, { meta });
    const current = withChanges({ ...file, ...meta });
    const told = pick(current, [
      'mtime',
      'fileSize',
      'rating',
      'colorLabel',
      'customTagIds',
      'orientation',
      'preRotated',
    ]);
    // The answer may be older than a mark that is being stored.
    const marked = unstored.marks.filter((mark) => mark.file.id === file.id).map(({ key }) => key);
    syncRemoteFileState([file.id], omit(told, marked));
  } catch (error) {
    if (!signal.aborted) console.warn(error);
  }
}

export function toggleExifOverlay(): void {
  update(fileMeta, { isOverlayOn: !fileMeta.isOverlayOn });
  if (fileMeta.isOverlayOn && !fileMeta.meta) void loadSelectedFileMeta();
}
