import type { EditClipboard } from '../../../common/edit/clipboard.ts';
import type { Slice } from './slice.ts';

interface Progress {
  current: number;
  total: number;
}

/** Values that other parts of the window share through the store. */
export interface Services {
  lightroomEnabled: boolean;
  /** Signed in. */
  lightroomConnected: boolean;
  /** The thumbnail cache is being compressed. */
  compressing: boolean;
  compressProgress: Progress | null;
  /** Of a rescan that draws edits. Null ends it. */
  drawnEdits: Progress | null;
  /** Copied edit settings. */
  editClipboard: EditClipboard | null;

  setLightroomEnabled: (isEnabled: boolean) => void;
  setLightroomConnected: (isConnected: boolean) => void;
  setCompressing: (isCompressing: boolean) => void;
  setCompressProgress: (progress: Progress | null) => void;
  setEditClipboard: (clipboard: EditClipboard | null) => void;
}

export const services: Slice<Services> = (set) => ({
  lightroomEnabled: false,
  lightroomConnected: false,
  compressing: false,
  compressProgress: null,
  drawnEdits: null,
  editClipboard: null,

  setLightroomEnabled: (lightroomEnabled) => set({ lightroomEnabled }),
  setLightroomConnected: (lightroomConnected) => set({ lightroomConnected }),
  setCompressing: (compressing) => set({ compressing }),
  setCompressProgress: (compressProgress) => set({ compressProgress }),
  setEditClipboard: (editClipboard) => set({ editClipboard }),
});
