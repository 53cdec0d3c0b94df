import path from 'node:path';
import { omit } from 'es-toolkit';
import { handle } from '../../bridge/main/index.ts';
import { messageOf } from '../../common/base/errors.ts';
import type { Rectangle } from '../../common/base/rectangle.ts';
import {
  PLAYER_SWITCH,
  type PlayedClip,
  type PlayerSetup,
  playerArguments,
  SETUP_VARIABLE,
} from '../../helpers/videoPlayer/messages.ts';
import { getCurrentMainMessages, resolveMainLanguage } from '../i18n/index.ts';
import { getLutFolders } from '../luts/index.ts';
import { getFFmpegPath, getFFprobePath, programPath } from '../programs/index.ts';
import { userDataFolder } from '../userDataFolder.ts';
import { findProxyVideo } from '../video/index.ts';
import { followPlayerLine } from './playerEvents.ts';
import {
  closePlayer,
  isVideoPlayerActive,
  type PlayerProgram,
  sendToPlayer,
  startPlayer,
  whileClosing,
} from './playerProcess.ts';

const RAW_CODEC_TYPES = ['NRAW', 'R3D', 'R3D NE', 'CRM'];

/** What the player needs of the desktop shell. */
export interface PlayerHost {
  /** What starts the application once more. */
  ownProgram(): PlayerProgram;
  /** The place of the preview window, which the player takes. */
  previewFrame(): Rectangle | undefined;
  /** The panel for taking stills opens there, behind the player. */
  showMainWindow(): void;
}

export function registerVideoPlayerIPC(host: PlayerHost): void {
  /** Grows with each clip that is to be opened, and when the player is to close: only the newest wish counts. */
  let newestWish = 0;

  handle('openNativeVideoPlayer', async (_sender, originalPath, codecType, lutPath) => {
    const wish = ++newestWish;
    const wasOpen = isVideoPlayerActive();
    const file = RAW_CODEC_TYPES.includes(codecType) ? await findProxyVideo(originalPath) : originalPath;
    // A clip that is sent to a player on its way out would never be shown.
    await whileClosing();
    const isClosed = wasOpen && !isVideoPlayerActive();
    if (wish !== newestWish || isClosed) return { success: true as const };
    const error = file
      ? await play({ file, originalPath, lutPath: lutPath || undefined }, host)
      : getCurrentMainMessages().videoPlayer.playableFileNotFound;
    return error ? { success: false as const, error } : { success: true as const };
  });
  handle('videoPlayerSetLut', (_sender, lutPath) => sendToPlayer({ cmd: 'lut', path: lutPath || undefined }));
  handle('videoPlayerClose', () => {
    newestWish++;
    closePlayer();
  });
}

/** Opens a clip in the player. Answers why that has failed, or null. */
async function play(clip: PlayedClip, host: PlayerHost): Promise<string | null> {
  if (isVideoPlayerActive()) {
    sendToPlayer({ cmd: 'change-file', ...clip });
    return null;
  }
  const args = playerArguments({ ...clip, lutFolders: getLutFolders(), frame: host.previewFrame() });
  const supplied = programPath('video-player');
  try {
    return await startPlayer(supplied ? { bin: supplied, args } : ownPlayer(host, args), (line, onClosed) =>
      followPlayerLine(line, { onClosed, onStillWanted: host.showMainWindow }),
    );
  } catch (error) {
    return getCurrentMainMessages().videoPlayer.launchError({ detail: messageOf(error) });
  }
}

function ownPlayer(host: PlayerHost, args: readonly string[]): PlayerProgram {
  const own = host.ownProgram();
  const setup: PlayerSetup = {
    language: resolveMainLanguage(),
    ffmpeg: getFFmpegPath(),
    ffprobe: getFFprobePath(),
  };
  // Two processes of the shell can't share their storage.
  const profile = `--user-data-dir=${path.join(userDataFolder(), 'video-player')}`;
  return {
    bin: own.bin,
    args: [...own.args, PLAYER_SWITCH, profile, ...args],
    env: { ...omit(process.env, ['ELECTRON_RUN_AS_NODE']), [SETUP_VARIABLE]: JSON.stringify(setup) },
  };
}
