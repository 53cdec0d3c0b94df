import { combineDisposers } from '../../../common/base/combineDisposers.ts';
import { isOrdinaryClip } from '../../../common/library/mediaKinds.ts';
import { showAlert } from '../../dialogs/index.ts';
import { useFileStore } from '../../state/index.ts';

/** Does what the user asks for in the player's own window. Returns its cleanup. */
export function followPlayer(): () => void {
  const { vexaAPI } = window;
  const { getState } = useFileStore;
  return combineDisposers([
    vexaAPI.onVideoPlayerClosed(() => getState().noteVideoPlayerClosed()),
    // While no player is open, the error is that of a failed start, which the request to open the player reports.
    vexaAPI.onVideoPlayerError((message) => {
      if (getState().videoPlayerActive) void showAlert({ text: () => message });
    }),
    vexaAPI.onVideoPlayerKey((key) => {
      const { videoPlayerActive, stillPreviewPath, closeViewer, navigateViewer } = getState();
      if (!videoPlayerActive || stillPreviewPath) return;
      if (key === 'Space') closeViewer();
      if (key === 'ArrowLeft') navigateViewer(-1);
      if (key === 'ArrowRight') navigateViewer(1);
    }),
    vexaAPI.onVideoPlayerApplyFileLut((filePath, lutPath) => getState().setFileLut([filePath], lutPath)),
    vexaAPI.onVideoPlayerExtractFrame((filePath, seconds) => {
      const { files, openDavinciExtract, openFrameExtract } = getState();
      const clip = files.find((file) => file.filePath === filePath);
      if (!clip) return;
      useFileStore.setState({ extractStart: { seconds } });
      if (isOrdinaryClip(clip)) openFrameExtract(clip);
      else openDavinciExtract(clip);
    }),
  ]);
}
