import path from 'node:path';
import type { PlayerAction, PlayerClip, PlayerState } from '../../common/video/playerPage.ts';
import { FrameDecoder } from './frameDecoder.ts';
import type { PlayedClip, PlayerSetup, PlayerStart, VideoPlayerEvent } from './messages.ts';
import { probePicture } from './probePicture.ts';

interface PlayerHost {
  report(event: VideoPlayerEvent): void;
  /** Lets the main window come before the player's. */
  giveWay(): void;
  close(): void;
}

interface OpenClip extends Omit<PlayedClip, 'lutPath'> {
  id: number;
  picture: Promise<PlayerClip['picture']>;
  decoder: FrameDecoder;
  /** Opening it again is another try: its disk may be back. */
  hasFailed?: boolean;
}

/** What is played, and through which LUT. The page follows it, and never names a clip by its path. */
export class Player {
  readonly lutFolders: readonly string[];
  readonly #setup: PlayerSetup;
  readonly #host: PlayerHost;
  #clip: OpenClip;
  #lutPath: string | null;
  #clipCount = 0;
  #revision = 1;
  #changed = Promise.withResolvers<void>();

  constructor(start: PlayerStart, setup: PlayerSetup, host: PlayerHost) {
    this.lutFolders = start.lutFolders;
    this.#setup = setup;
    this.#host = host;
    this.#clip = this.#load(start);
    this.#lutPath = start.lutPath ?? null;
  }

  get lutPath(): string | null {
    return this.#lutPath;
  }

  /** Undefined once another clip has been opened. */
  clipWith(id: number): OpenClip | undefined {
    return id === this.#clip.id ? this.#clip : undefined;
  }

  /** Waits while there is nothing newer than that revision. */
  async stateAfter(known: number): Promise<PlayerState> {
    if (known >= this.#revision) await this.#changed.promise;
    const { id, originalPath, picture } = this.#clip;
    return {
      revision: this.#revision,
      language: this.#setup.language,
      lutPath: this.#lutPath,
      clip: { id, name: path.basename(originalPath), picture: await picture },
    };
  }

  /** The clip that is open already plays on. */
  open(clip: PlayedClip): void {
    const { file, originalPath, hasFailed } = this.#clip;
    if (hasFailed || clip.file !== file || clip.originalPath !== originalPath) {
      this.dispose();
      this.#clip = this.#load(clip);
    }
    this.setLut(clip.lutPath ?? null);
  }

  setLut(lutPath: string | null): void {
    this.#lutPath = lutPath;
    this.#revision++;
    this.#changed.resolve();
    this.#changed = Promise.withResolvers();
  }

  act(asked: PlayerAction): void {
    const { report, giveWay, close } = this.#host;
    const filePath = this.#clip.originalPath;
    const lutPath = this.#lutPath ?? undefined;
    if (asked.action === 'choose-lut') this.setLut(asked.lutPath);
    if (asked.action === 'use-lut-for-file' && lutPath)
      report({ event: 'apply_file_lut', filePath, lutPath });
    if (asked.action === 'ask-for-still') {
      giveWay();
      report({ event: 'extract_frame', filePath, currentTime: asked.currentTime, lutPath });
    }
    if (asked.action === 'key') report({ event: 'key', key: asked.key });
    if (asked.action === 'give-up') {
      const failed = this.clipWith(asked.clipId);
      if (failed) failed.hasFailed = true;
    }
    if (asked.action === 'close') close();
  }

  dispose(): void {
    this.#clip.decoder.dispose();
  }

  #load({ file, originalPath }: PlayedClip): OpenClip {
    const { ffmpeg, ffprobe } = this.#setup;
    const picture = probePicture(ffmpeg && ffprobe, file);
    return { id: ++this.#clipCount, file, originalPath, picture, decoder: new FrameDecoder(ffmpeg, file) };
  }
}
