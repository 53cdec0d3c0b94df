import { delay } from 'es-toolkit';
import { useEffect, useRef, useState } from 'react';
import { messageOf } from '../../../common/base/errors.ts';
import { receivePixels } from '../../platform/index.ts';
import type { Picture, Screen } from '../../player/index.ts';

/** A run that begins while the slider still moves would be for nothing. */
const REST_MS = 100;

export interface TakenFrame {
  isAwaited: boolean;
  /** Why there is no frame. */
  failure: string | undefined;
  /** Resolves with whether the frame is shown that is awaited at present. */
  arrival: () => Promise<boolean>;
}

/**
 * Shows the frame at a time of a clip that the page can't decode: ffmpeg takes it, just as it takes stills. The former
 * frame stays until then. Without a path, this does nothing.
 */
export function useTakenFrame(
  screen: Screen | undefined,
  clipPath: string | null,
  seconds: number,
): TakenFrame {
  const [last, setLast] = useState<{ seconds: number; failure?: string }>();
  const arrival = useRef(Promise.resolve(false));
  const isWanted = screen !== undefined && clipPath !== null;
  useEffect(() => {
    if (!screen || !clipPath) return;
    const leaving = new AbortController();
    const show = (picture: Picture | undefined, failure?: string) => {
      if (leaving.signal.aborted) return false;
      screen.show(picture);
      setLast({ seconds, failure });
      return picture !== undefined;
    };
    arrival.current = takePicture(clipPath, seconds, leaving.signal).then(show, (error) =>
      show(undefined, messageOf(error)),
    );
    return () => leaving.abort();
  }, [screen, clipPath, seconds]);

  const isAwaited = isWanted && last?.seconds !== seconds;
  return { isAwaited, failure: isAwaited ? undefined : last?.failure, arrival: () => arrival.current };
}

async function takePicture(clipPath: string, seconds: number, signal: AbortSignal): Promise<Picture> {
  await delay(REST_MS, { signal });
  signal.addEventListener('abort', () => window.vexaAPI.cancelShownFrame());
  const taken = await window.vexaAPI.takeShownFrame(clipPath, seconds);
  if (!taken.ok) throw new Error(taken.error);
  const { data, primaries, transfer } = taken;
  const jpeg = await receivePixels(data, signal);
  const decoder = new ImageDecoder({ data: jpeg, type: 'image/jpeg', colorSpaceConversion: 'none' });
  const { image } = await decoder.decode();
  decoder.close();
  // Otherwise the screen does, when the next one comes.
  if (signal.aborted) image.close();
  return { image, primaries, transfer };
}
