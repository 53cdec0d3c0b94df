// How a video player is started and spoken to, ours or another: a command line, then a line of JSON for each message.
import type { Rectangle } from '../../common/base/rectangle.ts';
import type { Language } from '../../common/settings/language.ts';

export interface PlayedClip {
  /** For a RAW clip, its proxy. */
  file: string;
  /** As the library lists it. */
  originalPath: string;
  lutPath?: string;
}

export interface PlayerStart extends PlayedClip {
  lutFolders: readonly string[];
  /** Its `y` is the bottom edge, measured upwards from the bottom of the primary display. */
  frame?: Rectangle;
}

export type VideoPlayerCommand =
  ({ cmd: 'change-file' } & PlayedClip) | { cmd: 'lut'; path?: string } | { cmd: 'close' };

export type VideoPlayerEvent =
  | { event: 'closed' }
  | { event: 'key'; key: string }
  | { event: 'apply_file_lut'; filePath: string; lutPath: string }
  | { event: 'extract_frame'; filePath: string; currentTime: number; lutPath?: string }
  | { event: 'frame_extracted'; path: string; originalPath: string; currentTime: number; fps: number };

export function playerArguments({ file, originalPath, lutPath, lutFolders, frame }: PlayerStart): string[] {
  return [
    ...['--file', file, '--original-path', originalPath],
    ...(lutPath ? ['--lut', lutPath] : []),
    ...(lutFolders.length > 0 ? ['--lut-folders', lutFolders.join('|')] : []),
    ...(frame ? ['--x', frame.x, '--y', frame.y, '--width', frame.w, '--height', frame.h].map(String) : []),
  ];
}

/** Null without a file to play. */
export function readPlayerArguments(args: readonly string[]): PlayerStart | null {
  const given = (name: string) => (args.includes(name) ? args[args.indexOf(name) + 1] : undefined);
  const number = (name: string) => Number(given(name));
  const file = given('--file');
  if (!file) return null;
  const frame = { x: number('--x'), y: number('--y'), w: number('--width'), h: number('--height') };
  return {
    file,
    originalPath: given('--original-path') ?? file,
    lutPath: given('--lut'),
    lutFolders: given('--lut-folders')?.split('|') ?? [],
    frame: Object.values(frame).every(Number.isInteger) ? frame : undefined,
  };
}

/** Makes our own program start as the player. */
export const PLAYER_SWITCH = '--video-player';

/** The environment variable that holds a `PlayerSetup` as JSON: the command line has no place for it. */
export const SETUP_VARIABLE = 'KIVOMA_PLAYER_SETUP';

export interface PlayerSetup {
  language: Language;
  ffmpeg: string | null;
  ffprobe: string | null;
}
