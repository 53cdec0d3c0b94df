import type { Outcome } from '../../common/base/outcome.ts';
import type { Ticketed } from '../../common/decoding/pixelTicket.ts';
import type {
  ClipForDaVinci,
  DaVinciCurrentFrame,
  DaVinciExtractRequest,
  DaVinciFrames,
  DaVinciPlace,
  DaVinciScriptResult,
  DaVinciTimeline,
  FrameExtractRequest,
  FrameExtractResult,
} from '../../common/video/frameExtraction.ts';
import { event, request } from './kinds.ts';

type DecodedFrame = { ok: true; width: number; height: number; pixelData: Uint8Array };

export const frameExtraction = {
  /** The playable file beside a RAW clip. */
  findProxyVideo: request<[rawFilePath: string], string | null>('find-proxy-video'),
  selectOutputFolder: request<[], string | null>('select-output-folder'),
  ffmpegExtractFrames: request<[wanted: FrameExtractRequest], FrameExtractResult>('ffmpeg-extract-frames'),

  /** Puts the clips on a new timeline, in this order. A LUT goes along only from Resolve's own folders. */
  sendToDaVinci: request<
    [files: ClipForDaVinci[]],
    DaVinciScriptResult<{ imported: number; lutApplied: number }>
  >('send-to-davinci'),
  getDavinciTimelineInfo: request<[], DaVinciScriptResult<DaVinciTimeline>>('get-davinci-timeline-info'),
  sendClipToDavinci: request<
    [clipPath: string, fps: number, lutPath?: string],
    DaVinciScriptResult<DaVinciPlace>
  >('send-clip-to-davinci'),
  extractCurrentFrame: request<[], DaVinciScriptResult<DaVinciCurrentFrame>>('extract-current-frame'),
  extractFrames: request<
    [wanted: DaVinciExtractRequest],
    DaVinciScriptResult<DaVinciFrames & { totalFrames: number }>
  >('extract-frames'),
  /** Answers 16-bit red, green and blue samples, little-endian, top row first. */
  decodeDavinciFrameTiff: request<[imagePath: string], Outcome<Ticketed<DecodedFrame>>>(
    'decode-davinci-frame-tiff',
  ),
  cleanupDavinciFrameTemp: request<[temporaryDir: string], Outcome>('cleanup-davinci-frame-temp'),

  /** A text to show, null when the run has ended. */
  onFrameExtractProgress: event<string | null>('frame-extract-progress'),
};
