import { type ComponentProps, type SyntheticEvent, useEffect, useRef, useState } from 'react';
import { useFileStore } from '../../state/index.ts';

/** A panel's preview of its clip. A time can be chosen also in a clip that the page can't play. */
export interface Playback {
  video: HTMLVideoElement | null;
  /** Ties a video element to this. */
  videoProps: ComponentProps<'video'>;
  isPlaying: boolean;
  lacksPicture: boolean;
  /** In seconds; it lags a little while the clip plays. */
  playhead: number;
  exactPlayhead: () => number;
  /** In seconds. Undefined while another frame is sought, and for a clip that the page can't play. */
  shownFrameStart: () => number | undefined;
  seek: (seconds: number) => void;
  toggle: () => void;
}

export function usePlayback(): Playback {
  const [video, setVideo] = useState<HTMLVideoElement | null>(null);
  const [isPlaying, setIsPlaying] = useState(false);
  const [lacksPicture, setLacksPicture] = useState(false);
  const [playhead, setPlayhead] = useState(0);
  const start = useFileStore(({ extractStart }) => extractStart);
  /** When the latest frame came on the screen. */
  const presentedAt = useRef(-1);
  const soughtAt = useRef(0);
  const playable = () => (video?.readyState && !video.error ? video : null);
  type VideoEvent = SyntheticEvent<HTMLVideoElement>;
  useEffect(() => {
    setPlayhead(start.seconds);
    if (video) video.currentTime = start.seconds;
  }, [video, start]);
  useEffect(() => {
    if (!video) return;
    let request = video.requestVideoFrameCallback(function follow(_now, { presentationTime }) {
      presentedAt.current = presentationTime;
      request = video.requestVideoFrameCallback(follow);
    });
    return () => video.cancelVideoFrameCallback(request);
  }, [video]);

  return {
    video,
    videoProps: {
      ref: setVideo,
      onPlay: () => setIsPlaying(true),
      onPause: () => setIsPlaying(false),
      onSeeking({ timeStamp }: VideoEvent) {
        soughtAt.current = timeStamp;
      },
      onTimeUpdate: ({ currentTarget }: VideoEvent) => setPlayhead(currentTarget.currentTime),
      // A clip whose codec is unknown, as HEVC and ProRes may be, plays its sound without an error.
      onLoadedMetadata: ({ currentTarget }: VideoEvent) => setLacksPicture(currentTarget.videoWidth === 0),
      onError: () => setLacksPicture(true),
    },
    isPlaying,
    lacksPicture,
    playhead,
    exactPlayhead: () => playable()?.currentTime ?? playhead,
    shownFrameStart() {
      // For a moment after a seek, the frame from before it is still there.
      if (!video || video.seeking || lacksPicture || presentedAt.current < soughtAt.current) return undefined;
      const frame = new VideoFrame(video);
      frame.close();
      return frame.timestamp / 1_000_000;
    },
    seek(seconds) {
      setPlayhead(seconds);
      if (video && !video.error) video.currentTime = seconds;
    },
    toggle() {
      if (isPlaying) video?.pause();
      else video?.play().catch((error) => console.warn('[frame-extract] the clip does not play:', error));
    },
  };
}

const THUMB = { width: 160, height: 90 };
const THUMB_QUALITY = 0.7;

/** The playhead with a snapshot of the picture, which is the video's own unless another is drawn over it. */
export function markPlayhead(
  { video, lacksPicture, exactPlayhead }: Playback,
  picture: CanvasImageSource | null = video,
): { seconds: number; thumb?: string } {
  const seconds = exactPlayhead();
  if (lacksPicture || !picture) return { seconds };
  const canvas = Object.assign(document.createElement('canvas'), THUMB);
  canvas.getContext('2d')?.drawImage(picture, 0, 0, THUMB.width, THUMB.height);
  return { seconds, thumb: canvas.toDataURL('image/jpeg', THUMB_QUALITY) };
}
