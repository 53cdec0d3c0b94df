/** Where the corrections of distortion and vignetting come from, as far as that is known without the lens's profile. */
import { isNefPath } from '../../../common/decoding/fileKinds.ts';
import type { LensfunProbeRequest } from '../../../common/decoding/lensDatabase.ts';
import type { EmbeddedLensCorrectionStatus } from '../../../common/decoding/rawDecoding.ts';
import type { EditEngine } from '../../../common/edit/engine.ts';
import {
  type EmbeddedLensCorrectionAvailability,
  getEmbeddedLensCorrectionAvailability,
} from '../../../common/edit/lens/embedded/embeddedProfile.ts';
import {
  inferEmbeddedLensCorrectionStatusFromMetadata,
  mergeEmbeddedLensCorrectionStatus,
} from '../../../common/edit/lens/embedded/status.ts';
import {
  type LensChoices,
  type LensCorrectionSource,
  type LibrawLensCorrectionMode,
  nikonSdkLensProfileModeIncludesDistortion,
  nikonSdkLensProfileModeIncludesVignette,
} from '../../../common/edit/lens/modes.ts';
import { isLensProfileSupportedForSource } from '../../../common/edit/lens/support.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';

/** What lens correction must know of a decode. The answer to a decode can be passed as it is. */
export interface DecodedSource {
  width: number;
  height: number;
  isHLG?: boolean;
  embeddedLensCorrectionStatus?: EmbeddedLensCorrectionStatus;
}

/** A still with all that its lens correction depends on. */
export interface LensSubject {
  /** For an edit variant, its original. */
  sourcePath: string;
  /** The engine that decodes the still. */
  engine: EditEngine;
  /** A whole edit can be passed too. */
  choices: LensChoices;
  metadata: FileMetadata | null;
  /** Null until the 16-bit decode is there. */
  source: DecodedSource | null;
  /** The looks that the edit asks for, under the Nikon SDK. An HLG look rules out a lens correction. */
  looks?: readonly (string | null)[];
  /** The source button that was pressed in the panel. It is not stored. */
  sourcePreference?: LensCorrectionSource | null;
}

const LENS_CHANNELS = ['distortion', 'vignette'] as const;
export type LensChannel = (typeof LENS_CHANNELS)[number];
export type LensModes = Record<LensChannel, LibrawLensCorrectionMode>;

/** What follows from the file and its engine, whatever the user has chosen. */
export interface LensFacts {
  isSupported: boolean;
  /** Whether the decoded pixels are corrected already, so that nothing is corrected again. */
  isAlreadyCorrected: boolean;
  /** Whether it is unknown if the pixels are corrected. The lens database is then used only on request. */
  isStateUnknown: boolean;
  embedded: EmbeddedLensCorrectionAvailability;
}

const BOTH_OFF: LensModes = { distortion: 'off', vignette: 'off' };

export const usesSource = (modes: LensModes, source: LensCorrectionSource) =>
  modes.distortion === source || modes.vignette === source;

export const modesBy = (modeOf: (channel: LensChannel) => LibrawLensCorrectionMode): LensModes => ({
  distortion: modeOf('distortion'),
  vignette: modeOf('vignette'),
});

export function lensFactsOf({ sourcePath, engine, metadata, source, looks = [] }: LensSubject): LensFacts {
  const status = mergeEmbeddedLensCorrectionStatus(
    source?.embeddedLensCorrectionStatus,
    inferEmbeddedLensCorrectionStatusFromMetadata(metadata),
  );
  const isNikon = isNefPath(sourcePath) || /NIKON/i.test(metadata?.cameraMake ?? '');
  const profileKeys = [metadata?.profile, ...looks];
  return {
    isSupported:
      (engine === 'libraw' || engine === 'nikon-sdk') &&
      isLensProfileSupportedForSource({ filePath: sourcePath, engine, isHLG: source?.isHLG, profileKeys }),
    isAlreadyCorrected: status === 'applied',
    isStateUnknown: status === 'unknown' && !isNikon,
    embedded: getEmbeddedLensCorrectionAvailability(metadata),
  };
}

/** What the user has chosen for the engine in use; null where they haven't. */
export function chosenModesOf({
  engine,
  choices,
}: LensSubject): Record<LensChannel, LibrawLensCorrectionMode | null> {
  if (engine !== 'nikon-sdk')
    return { distortion: choices.librawDistortionMode, vignette: choices.librawVignetteMode };
  // The SDK's own picture is the default, so nothing applies unasked.
  return {
    distortion: nikonSdkLensProfileModeIncludesDistortion(choices.sdkLensProfileMode) ? 'lensfun' : 'off',
    vignette: nikonSdkLensProfileModeIncludesVignette(choices.sdkLensProfileMode) ? 'lensfun' : 'off',
  };
}

/** `hasLens` says whether a lens of the database is in effect. `onlySource` switches the other source off. */
export function wantedModesOf(
  subject: LensSubject,
  { isSupported, isAlreadyCorrected, isStateUnknown, embedded }: LensFacts,
  hasLens: boolean,
  onlySource: LensCorrectionSource | null = null,
): LensModes {
  if (!isSupported || isAlreadyCorrected) return BOTH_OFF;
  // Where the camera has left any data of its own, the database is used only on request.
  const fallback = isStateUnknown || embedded.distortion || embedded.vignette ? 'off' : 'lensfun';
  const chosen = chosenModesOf(subject);
  const wanted = modesBy((channel) => {
    const mode = chosen[channel] ?? (embedded[channel] ? 'embedded' : fallback);
    const isPossible = mode === 'embedded' ? embedded[channel] : hasLens;
    return isPossible && mode === (onlySource ?? mode) ? mode : 'off';
  });
  // The two sources are never mixed; the camera's data win.
  if (!usesSource(wanted, 'embedded')) return wanted;
  return modesBy((channel) => (wanted[channel] === 'embedded' ? 'embedded' : 'off'));
}

export function lensfunRequestOf(
  metadata: FileMetadata,
  { width, height }: DecodedSource,
): LensfunProbeRequest {
  return {
    cameraMake: metadata.cameraMake ?? null,
    cameraModel: metadata.cameraModel ?? null,
    lensModel: metadata.lensModel ?? null,
    focalLength: metadata.focalLength ?? null,
    aperture: metadata.aperture ?? null,
    width,
    height,
  };
}
