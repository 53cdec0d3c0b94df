import { event, request, shapedEvent, signal } from './kinds.ts';

type FileLut = [filePath: string, lutPath: string];
type WantedFrame = [filePath: string, currentTime: number, lutPath: string | null];

export const videoPlayer = {
  openNativeVideoPlayer: request<
    [filePath: string, codecType: string, lutPath?: string],
    { success: true } | { success: false; error: string }
  >('open-native-video-player'),
  videoPlayerSetLut: request<[lutPath?: string], void>('video-player-set-lut'),
  videoPlayerClose: request<[], void>('video-player-close'),

  onVideoPlayerClosed: signal('video-player-closed'),
  onVideoPlayerKey: event<string>('video-player-key'),
  onVideoPlayerError: event<string>('video-player-error'),
  onVideoPlayerApplyFileLut: shapedEvent<FileLut, FileLut>(
    'video-player-apply-file-lut',
    (...values) => values,
  ),
  onVideoPlayerExtractFrame: shapedEvent<WantedFrame, WantedFrame>(
    'video-player-extract-frame',
    (...values) => values,
  ),
};
