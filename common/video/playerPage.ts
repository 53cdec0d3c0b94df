// What the video player's process and its page tell each other.
import type { Language } from '../settings/language.ts';

/** The page asks under this path of its own origin. */
export const PLAYER_API = '/player/';

export interface PlayerState {
  /** Grows with every change. */
  revision: number;
  language: Language;
  clip: PlayerClip;
  lutPath: string | null;
}

export interface PlayerClip {
  /** Another id for every clip that is opened. The page asks for the clip's content and frames by it. */
  id: number;
  name: string;
  /** The clip's picture, or why ffmpeg can't deliver frames of the clip. */
  picture: ClipPicture | 'no-ffmpeg' | 'no-picture' | 'unreadable';
}

export interface ClipPicture {
  fps: number;
  frameCount: number;
  /** The size of the upright frames that ffmpeg delivers. */
  width: number;
  height: number;
  /** As ffprobe names them. */
  matrix?: string;
  primaries?: string;
  transfer?: string;
}

/** Keys that the page hands on to the application: they leave the viewer, and step through the library. */
export const RETURNED_KEYS = ['Space', 'ArrowLeft', 'ArrowRight'] as const;

export type PlayerAction =
  | { action: 'choose-lut'; lutPath: string | null }
  | { action: 'use-lut-for-file' }
  | { action: 'ask-for-still'; currentTime: number }
  | { action: 'key'; key: (typeof RETURNED_KEYS)[number] }
  | { action: 'give-up'; clipId: number }
  | { action: 'close' };
