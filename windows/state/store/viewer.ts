import type { FileEntry } from '../../../common/library/mediaFile.ts';
import type { PreviewMode } from '../../../common/shell/previewWindow.ts';
import { showAlert } from '../../dialogs/index.ts';
import { inBackground, reportFailure } from '../background.ts';
import { type DisplayFileEntry, stepTarget } from '../list/index.ts';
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
  /** What the player shows, or is starting with. */
  videoPlayerClip: DisplayFileEntry | null;
  /** The clip that frames are taken from, in one of the two panels for it. */
  frameExtractFile: FileEntry | null;
  davinciExtractFile: FileEntry | null;
  /** Where in the clip these panels begin. A new object has them go there again, even for the same time. */
  extractStart: { seconds: number };

  setStillPreviewPath: (filePath: string | null) => void;
  setViewerMode: (isShown: boolean) => void;
  setVideoPlayerActive: (isActive: boolean) => void;
  openViewer: (file: DisplayFileEntry) => void;
  closeViewer: () => void;
  /** Shows the next file of the list, or the one before. */
  navigateViewer: (direction: -1 | 1) => void;
  openPreviewForFile: (filePath: string, mode: PreviewMode) => void;
  /**
   * To be called before the clip is selected: whoever has the player follow the selection then sees that this clip is
   * on its way.
   */
  openVideoPlayer: (clip: DisplayFileEntry) => Promise<void>;
  /** Closes the player, also while it is still starting. */
  closeVideoPlayer: () => Promise<void>;
  /** Notes that the player has closed, by its own window or because it was asked to. */
  noteVideoPlayerClosed: () => void;
  openFrameExtract: (clip: FileEntry) => void;
  closeFrameExtract: () => void;
  openDavinciExtract: (clip: FileEntry) => void;
  closeDavinciExtract: () => void;
}

const CLIP_START = { seconds: 0 };

/** The longest time that a system allows between the clicks of a double click. */
const DOUBLE_CLICK_MS = 900;
let clipOpenedAt = 0;

/** The file from which steps lead. It isn't selected any more when a filter has hidden it while it is shown. */
export const currentPathOf = ({ stillPreviewPath, selectedFile, videoPlayerClip }: FileStore) =>
  stillPreviewPath ?? (selectedFile ?? videoPlayerClip)?.filePath;

export const viewer: Slice<Viewer> = (set, get) => ({
  stillPreviewPath: null,
  viewerMode: false,
  videoPlayerActive: false,
  videoPlayerClip: null,
  frameExtractFile: null,
  davinciExtractFile: null,
  extractStart: CLIP_START,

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
      void get().openVideoPlayer(file);
      set({ stillPreviewPath: null, ...selectOnly(file), viewerMode: true });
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
    const current = currentPathOf(state);
    const next = current && stepTarget(state, current, direction);
    if (!next) return;

    if (next.mediaType === 'movie') {
      void state.openVideoPlayer(next);
      set({ ...selectOnly(next), ...(!isSecondaryWindow() && { stillPreviewPath: null }) });
    } else {
      const usesPreviewWindow = shouldRouteMainStillPreviewToSecondary(state);
      set({ ...selectOnly(next), ...(!usesPreviewWindow && { stillPreviewPath: next.filePath }) });
      closePlayer(state);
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
    // The first click has selected the clip, which opens it when a second window or the player is there.
    const isSecondClick = Date.now() - clipOpenedAt < DOUBLE_CLICK_MS;
    if (isSecondClick && get().videoPlayerClip?.filePath === clip.filePath) return;
    clipOpenedAt = Date.now();
    set({ videoPlayerClip: clip });
    const lut = effectiveLutPath(get(), clip) ?? undefined;
    try {
      const answer = await window.vexaAPI.openNativeVideoPlayer(clip.filePath, clip.codecType, lut);
      // The user has stopped it meanwhile, or opened another clip.
      if (get().videoPlayerClip !== clip) return;
      if (answer.success) {
        set({ videoPlayerActive: true });
        return;
      }
      console.error('[VideoPlayer]', answer.error);
      void showAlert({ text: (t) => t('file.playerFailed', { error: answer.error }) });
    } catch (error) {
      reportFailure(error);
    }
    const { videoPlayerClip, videoPlayerActive } = get();
    if (videoPlayerClip === clip) set(videoPlayerActive ? { videoPlayerClip: null } : withoutPlayer);
  },
  async closeVideoPlayer() {
    set(withoutPlayer);
    await window.vexaAPI.videoPlayerClose();
  },
  noteVideoPlayerClosed() {
    const { videoPlayerClip, videoPlayerActive } = get();
    // The message is about an earlier player, and not about the one that is starting.
    if (!videoPlayerClip || videoPlayerActive) set(withoutPlayer);
  },

  openFrameExtract: (clip) => set({ frameExtractFile: clip, davinciExtractFile: null }),
  closeFrameExtract: () => set({ frameExtractFile: null, extractStart: CLIP_START }),
  openDavinciExtract: (clip) => set({ davinciExtractFile: clip, frameExtractFile: null }),
  closeDavinciExtract: () => set({ davinciExtractFile: null, extractStart: CLIP_START }),
});

/** A viewer that shows nothing would keep the keyboard from the grid. */
const withoutPlayer = ({ stillPreviewPath, viewerMode }: FileStore): Partial<FileStore> => ({
  videoPlayerClip: null,
  videoPlayerActive: false,
  viewerMode: viewerMode && stillPreviewPath !== null,
});

/** Whether stills open in the preview window, so that the main window keeps its grid. */
function shouldRouteMainStillPreviewToSecondary({ multiWindowEnabled }: FileStore): boolean {
  return multiWindowEnabled && !isSecondaryWindow();
}

function showInPreviewWindow(filePath: string, mode: PreviewMode = 'preview'): void {
  inBackground(window.vexaAPI.openPreviewWindow(filePath, mode));
}

function closePlayer({ videoPlayerActive, videoPlayerClip, closeVideoPlayer }: FileStore): void {
  if (videoPlayerActive || videoPlayerClip) inBackground(closeVideoPlayer());
}
