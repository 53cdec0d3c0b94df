/** Exports and organize runs are the desktop's work; the page asks for the one and reports on both. */
import type { RemoteFileId } from '../../common/remote/library.ts';
import type { RemoteOrganizeResult } from '../../common/remote/messages.ts';
import { commitBeforeExport } from '../edit/liveEdit.ts';
import { isLibraryMode, screen } from '../page/screen.ts';
import { restoreHeaderStatus, showFailure, showStatus } from '../page/status.ts';
import { postRemoteJson } from '../server/requests.ts';
import { library } from './libraryState.ts';
import { loadFiles } from './loadFiles.ts';

export function idsToExport(): ReadonlySet<RemoteFileId> {
  return isLibraryMode() || !screen.file ? library.selectedIds : new Set([screen.file.id]);
}

export async function exportPhotos(): Promise<void> {
  const fileIds = [...idsToExport()];
  if (!confirm(`Export ${fileIds.length} ${fileIds.length === 1 ? 'photo' : 'photos'}?`)) return;
  showStatus('Queueing export...');
  try {
    await commitBeforeExport(fileIds);
    showExportQueued((await postRemoteJson('/api/export/run', { fileIds }, 'Export failed')).count);
  } catch (error) {
    showFailure(error);
  }
}

export const showExportQueued = (count: number) => showStatus(`Export queued ${count}`, { isPassing: true });

export function showDeskQuestion(question: string | null): void {
  if (question === null) restoreHeaderStatus();
  else showStatus(`Waiting for an answer on PC: ${question}`);
}

export async function refreshAfterOrganize(result: RemoteOrganizeResult): Promise<void> {
  await loadFiles({ keepsPlace: true });
  showStatus(organizeStatusText(result), { isPassing: true });
}

type Counts = Pick<
  RemoteOrganizeResult,
  'appliedCount' | 'failedCount' | 'deferredCount' | 'pendingLocalFiles'
>;

export function organizeStatusText({
  appliedCount,
  failedCount,
  deferredCount,
  pendingLocalFiles,
}: Counts): string {
  if (failedCount > 0) return `${appliedCount} imported / ${failedCount} failed`;
  if (appliedCount > 0) return `${appliedCount} imported`;
  const waiting = pendingLocalFiles + deferredCount;
  return waiting > 0 ? `${waiting} waiting for download` : 'No new photos';
}
