import type { FileEntry } from '../../../common/library/mediaFile.ts';
import type { PreviewMode } from '../../../common/shell/previewWindow.ts';
import { showAlert } from '../../dialogs/index.ts';
import { inBackground, reportFailure } from '../background.ts';
import { type DisplayFileEntry, getCurrentVisibleFiles } from '../list/index.ts';
import { isSecondaryWindow } from '../secondaryWindow.ts';
import type { FileStore } from './fileStore.ts';
import { effectiveLutPath } from './luts.ts';
import { scrollToFile, selectOnly } from './selection.ts';
import type { Slice } from './slice.ts';

/** Stills in this window or in the preview window, clips in the player. */
export interface Viewer {
  /** The still that this window's viewer shows. */
  stillPreviewPath: string | null;
  /** The viewer is shown in place of the grid, for a still or for a clip. */
  viewerMode: boolean;
  videoPlayerActive: boolean;
  /** The clip that frames are taken from, in one of the two panels for it. */
  frameExtractFile: FileEntry | null;
  davinciExtractFile: FileEntry | null;

  setStillPreviewPath: (filePath: string | null) => void;
  setViewerMode: (isShown: boolean) => void;
  setVideoPlayerActive: (isActive: boolean) => void;
  openViewer: (file: DisplayFileEntry) => void;
  closeViewer: () => void;
  /** Shows the next file of the list, or the one before. */
  navigateViewer: (direction: -1 | 1) => void;
  openPreviewForFile: (filePath: string, mode: PreviewMode) => void;
  openVideoPlayer: (clip: DisplayFileEntry) => Promise<void>;
  openFrameExtract: (clip: FileEntry) => void;
  closeFrameExtract: () => void;
  openDavinciExtract: (clip: FileEntry) => void;
  closeDavinciExtract: () => void;
}

export const viewer: Slice<Viewer> = (set, get) => ({
  stillPreviewPath: null,
  viewerMode: false,
  videoPlayerActive: false,
  frameExtractFile: null,
  davinciExtractFile: null,

  setStillPreviewPath(filePath) {
    if (filePath && shouldRouteMainStillPreviewToSecondary(get())) {
      set({ stillPreviewPath: null, viewerMode: false });
      showInPreviewWindow(filePath);
    } else set({ stillPreviewPath: filePath });
  },
  setViewerMode: (viewerMode) => set({ viewerMode }),
  setVideoPlayerActive: (videoPlayerActive) => set({ videoPlayerActive }),

  openViewer(file) {
    if (file.mediaType === 'movie') {
      set({ stillPreviewPath: null, ...selectOnly(file), viewerMode: true });
      void get().openVideoPlayer(file);
    } else if (shouldRouteMainStillPreviewToSecondary(get())) {
      set({ stillPreviewPath: null, ...selectOnly(file), viewerMode: false });
      showInPreviewWindow(file.filePath);
    } else set({ stillPreviewPath: file.filePath, ...selectOnly(file), viewerMode: true });
  },
  closeViewer() {
    closePlayer(get());
    set({ stillPreviewPath: null, viewerMode: false });
  },

  navigateViewer(direction) {
    const state = get();
    const files = getCurrentVisibleFiles(state);
    const current = state.stillPreviewPath ?? state.selectedFile?.filePath;
    const index = files.findIndex(({ filePath }) => filePath === current);
    const next = index < 0 ? undefined : files[index + direction];
    if (!next) return;

    if (next.mediaType === 'movie') {
      set({ ...selectOnly(next), ...(!isSecondaryWindow() && { stillPreviewPath: null }) });
      void state.openVideoPlayer(next);
    } else {
      closePlayer(state);
      const usesPreviewWindow = shouldRouteMainStillPreviewToSecondary(state);
      set({ ...selectOnly(next), ...(!usesPreviewWindow && { stillPreviewPath: next.filePath }) });
      if (usesPreviewWindow) showInPreviewWindow(next.filePath);
    }
    scrollToFile(state, next.filePath);
  },

  openPreviewForFile(filePath, mode) {
    if (shouldRouteMainStillPreviewToSecondary(get())) {
      set({ stillPreviewPath: null, viewerMode: false });
      showInPreviewWindow(filePath, mode);
      return;
    }
    set({ stillPreviewPath: filePath, viewerMode: true });
    if (mode === 'edit') window.dispatchEvent(new CustomEvent('kivoma-open-edit', { detail: filePath }));
  },

  async openVideoPlayer(clip) {
    const lut = effectiveLutPath(get(), clip) ?? undefined;
    try {
      const answer = await window.vexaAPI.openNativeVideoPlayer(clip.filePath, clip.codecType, lut);
      if (answer.success) {
        set({ videoPlayerActive: true });
        return;
      }
      console.error('[VideoPlayer]', answer.error);
      void showAlert({ text: () => `動画プレーヤーの起動に失敗しました:\n${answer.error}` });
    } catch (error) {
      reportFailure(error);
    }
    // A viewer that shows nothing would keep the keyboard from the grid.
    set(({ stillPreviewPath, videoPlayerActive }) =>
      stillPreviewPath || videoPlayerActive ? {} : { viewerMode: false },
    );
  },

  openFrameExtract: (clip) => set({ frameExtractFile: clip, davinciExtractFile: null }),
  closeFrameExtract: () => set({ frameExtractFile: null }),
  openDavinciExtract: (clip) => set({ davinciExtractFile: clip, frameExtractFile: null }),
  closeDavinciExtract: () => set({ davinciExtractFile: null }),
});

/** With a second window, the main one keeps its grid. */
function shouldRouteMainStillPreviewToSecondary({ multiWindowEnabled }: FileStore): boolean {
  return multiWindowEnabled && !isSecondaryWindow();
}

function showInPreviewWindow(filePath: string, mode: PreviewMode = 'preview'): void {
  inBackground(window.vexaAPI.openPreviewWindow(filePath, mode));
}

function closePlayer({ videoPlayerActive }: FileStore): void {
  if (videoPlayerActive) inBackground(window.vexaAPI.videoPlayerClose());
}
