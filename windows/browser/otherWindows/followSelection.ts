import { combineDisposers } from '../../../common/base/combineDisposers.ts';
import {
  type DisplayFileEntry,
  inBackground,
  scrollToFile,
  selectOnly,
  useFileStore,
} from '../../state/index.ts';
import { findEntry } from '../../still/index.ts';

/**
 * Has the preview window, or the player, show what is selected here, and selects here what the preview window shows.
 * Returns its cleanup.
 */
export function followSelection(): () => void {
  const { vexaAPI } = window;
  let newest: DisplayFileEntry | null = null;
  let comesFromPreview = false;

  const show = async (file: DisplayFileEntry) => {
    const isStillSelected = () => newest === file;
    if (!(await vexaAPI.previewIsViewerActive()) || !isStillSelected()) return;
    if (file.mediaType === 'movie') return useFileStore.getState().openVideoPlayer(file);

    await vexaAPI.videoPlayerClose();
    if (!isStillSelected()) return;
    const isShown = await vexaAPI.setPreviewFileIfOpen(file.filePath);
    if (!isShown && isStillSelected() && useFileStore.getState().multiWindowEnabled)
      await vexaAPI.openPreviewWindow(file.filePath, 'preview');
  };

  return combineDisposers([
    useFileStore.subscribe(({ selectedFile }, before) => {
      if (selectedFile?.filePath === before.selectedFile?.filePath) return;
      newest = selectedFile;
      if (selectedFile && !comesFromPreview) inBackground(show(selectedFile));
    }),
    vexaAPI.onSelectionSet(({ filePath }) => {
      const file = findEntry(useFileStore.getState(), filePath);
      if (!file) return;
      comesFromPreview = true;
      useFileStore.setState(selectOnly(file));
      comesFromPreview = false;
      scrollToFile(useFileStore.getState(), filePath);
    }),
  ]);
}
