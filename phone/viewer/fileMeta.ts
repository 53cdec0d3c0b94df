import { pick } from 'es-toolkit';
import type { RemoteFileMeta } from '../../common/remote/library.ts';
import { syncRemoteFileState } from '../library/libraryState.ts';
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
  const fileId = screen.file?.id;
  if (!fileId) return;
  const signal = metaRequest.begin();
  try {
    const meta = await getJson('/api/file-meta/', { fileId, signal, failure: 'The metadata was refused' });
    update(fileMeta, { meta });
    syncRemoteFileState(
      [fileId],
      pick(meta, ['rating', 'colorLabel', 'customTagIds', 'orientation', 'preRotated']),
    );
  } catch (error) {
    if (!signal.aborted) console.warn(error);
  }
}

export function toggleExifOverlay(): void {
  update(fileMeta, { isOverlayOn: !fileMeta.isOverlayOn });
  if (fileMeta.isOverlayOn && !fileMeta.meta) void loadSelectedFileMeta();
}
