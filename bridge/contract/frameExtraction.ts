import type { Outcome } from '../../common/base/outcome.ts';
import type { Ticketed, TicketedFile } from '../../common/decoding/pixelTicket.ts';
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
  ShownFrame,
} from '../../common/video/frameExtraction.ts';
import { event, notice, request } from './kinds.ts';

type DecodedFrame = { ok: true; width: number; height: number; pixelData: Uint8Array };

export const frameExtraction = {
  /** The playable file beside a RAW clip. */
  findProxyVideo: request<[rawFilePath: string], string | null>('find-proxy-video'),
  selectOutputFolder: request<[], string | null>('select-output-folder'),
  ffmpegExtractFrames: request<[wanted: FrameExtractRequest], FrameExtractResult>('ffmpeg-extract-frames'),

  /** For a clip that the window can't decode: the frame that a still of this time would show. */
  takeShownFrame: request<[clipPath: string, seconds: number], Outcome<TicketedFile<ShownFrame>>>(
    'take-shown-frame',
  ),
  /** Ends the window's last run for such a frame. */
  cancelShownFrame: notice<[]>('cancel-shown-frame'),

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
