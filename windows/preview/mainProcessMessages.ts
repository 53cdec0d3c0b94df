// The main process says which still to show, and asks for the open edit to be saved.
import { combineDisposers } from '../../common/base/combineDisposers.ts';
import type { PreviewFlushRequest, PreviewSetFileMessage } from '../../common/shell/previewWindow.ts';
import { isRemoteEditWorkerWindow } from '../platform/index.ts';
import { inBackground, NOTHING_SELECTED, saveBeforeClose, selectOnly, useFileStore } from '../state/index.ts';
import { findEntry } from '../still/index.ts';
import { readInitialState } from './pageAddress.ts';

/** Files are shown once `beginShowing` has been called, when the library and the viewer are there. */
export function answerMainProcess() {
  const { vexaAPI } = window;
  const files = followFileMessages();
  const dispose = combineDisposers([
    files.dispose,
    saveBeforeClose(flushEdit),
    vexaAPI.onPreviewFlushEditForExport(async (request) =>
      vexaAPI.previewFlushEditForExportDone({ ...request, ok: await flushEditForExport(request) }),
    ),
  ]);
  return { beginShowing: files.begin, dispose };
}

function followFileMessages() {
  const initial = readInitialState();
  const { promise: begun, resolve } = Promise.withResolvers<void>();
  let newest: PreviewSetFileMessage | undefined;
  /**
   * Whether the next still opens in the viewer or the editor. A message that only follows the selection says nothing
   * about that, and keeps the mode of a message that it overtakes.
   */
  let pendingMode: PreviewSetFileMessage['mode'] = initial.mode;
  let pathFromMainProcess: string | undefined;
  let hasBegun = false;
  /**
   * How many of the user's steps the main window is still being told of. A selection that it sends before then is
   * outdated.
   */
  let unanswered = 0;

  const show = (filePath: string) => {
    const mode = pendingMode;
    pendingMode = null;
    if (mode === 'preview') window.dispatchEvent(new Event('kivoma-close-edit'));
    selectSecondaryFile(filePath);
    if (mode === 'edit') window.dispatchEvent(new CustomEvent('kivoma-open-edit', { detail: filePath }));
  };

  const setFile = async (message: PreviewSetFileMessage) => {
    const { filePath, mode } = message;
    if (!mode && unanswered > 0) return;
    newest = message;
    pendingMode = mode ?? pendingMode;
    await begun;
    if (newest !== message || (!pendingMode && isOnlySelection(filePath))) return;
    pathFromMainProcess = filePath;
    show(filePath);
    pathFromMainProcess = undefined;
  };

  const report = async (path: string) => {
    // The first still is no step of the user's.
    const steps = hasBegun ? 1 : 0;
    unanswered += steps;
    try {
      await window.vexaAPI.setMainSelectionFromSecondary(path);
    } finally {
      unanswered -= steps;
    }
  };

  const reportStep = (path: string | null, before: string | null) => {
    if (!path || path === before || path === pathFromMainProcess || isRemoteEditWorkerWindow()) return;
    inBackground(report(path));
  };

  return {
    begin() {
      if (!newest && initial.filePath) show(initial.filePath);
      hasBegun = true;
      resolve();
    },
    dispose: combineDisposers([
      window.vexaAPI.onPreviewSetFile((message) => inBackground(setFile(message))),
      useFileStore.subscribe((now, before) => {
        // When a stack is closed here, the main window selects its top, too, and keeps the rest of its selection.
        if (now.mediaStackExpandedIds === before.mediaStackExpandedIds)
          reportStep(now.stillPreviewPath, before.stillPreviewPath);
      }),
    ]),
  };
}

function isOnlySelection(path: string): boolean {
  const { stillPreviewPath, selectedFile, selectedFiles } = useFileStore.getState();
  return (
    stillPreviewPath === path &&
    selectedFile?.filePath === path &&
    selectedFiles.size === 1 &&
    selectedFiles.has(path)
  );
}

function selectSecondaryFile(path: string): void {
  const file = findEntry(useFileStore.getState(), path);
  useFileStore.setState({ stillPreviewPath: path, ...(file ? selectOnly(file) : NOTHING_SELECTED) });
}

/** A failure doesn't stop the closing. */
async function flushEdit(): Promise<void> {
  try {
    await globalThis.__kivomaFlushEdit?.();
  } catch (error) {
    console.error('[preview] The open edit could not be saved:', error);
  }
}

async function flushEditForExport({ filePath }: PreviewFlushRequest): Promise<boolean> {
  if (useFileStore.getState().stillPreviewPath !== filePath) return false;
  try {
    return (await globalThis.__kivomaFlushEditForExport?.()) ?? true;
  } catch (error) {
    console.error('[preview] The open edit could not be saved for its export:', error);
    return false;
  }
}
