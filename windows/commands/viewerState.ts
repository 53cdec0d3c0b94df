import type { FileStore } from '../state/index.ts';

/** The viewer covers the files: what is selected is out of sight. */
export const isViewerShown = ({ viewerMode, stillPreviewPath }: FileStore) =>
  viewerMode || stillPreviewPath !== null;

/** A clip plays in the player's own window, and the keys that are pressed here are meant for it. */
export const isPlayerShown = ({ viewerMode, videoPlayerActive, stillPreviewPath }: FileStore) =>
  viewerMode && videoPlayerActive && stillPreviewPath === null;
