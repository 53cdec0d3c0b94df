import type { Outcome } from '../../common/base/outcome.ts';
import type {
  LensfunDbStatus,
  LensfunProbeRequest,
  LensfunProbeResult,
  LensfunResolveRequest,
  LensfunResolveResult,
} from '../../common/decoding/lensDatabase.ts';
import type { Ticketed } from '../../common/decoding/pixelTicket.ts';
import type {
  AppleRawDecode,
  AppleRawDecodeOptions,
  AppleRawProbeResult,
  Cancellable,
  DecodeOrder,
  InstalledEngines,
  NikonDecodeOptions,
  Raw16Decode,
  RawDeveloperDecode,
  RawDeveloperOptions,
} from '../../common/decoding/rawDecoding.ts';
import type { RawSettings } from '../../common/decoding/rawSettings.ts';
import type { RawCameraMatch } from '../../common/edit/cameraMatch.ts';
import { notice, request } from './kinds.ts';

/** The decoded images that the main process keeps. */
export interface DecodeCacheStats {
  entries: number;
  approxBytes: number;
  /** In entries. */
  capacity: number;
}

export const rawDecoding = {
  editmodeNefRaw16: request<[filePath: string, options?: NikonDecodeOptions], Outcome<Ticketed<Raw16Decode>>>(
    'editmode:nef-raw16',
  ),
  editmodeRaw16Generic: request<
    [filePath: string, options?: RawDeveloperOptions],
    Outcome<Ticketed<RawDeveloperDecode>>
  >('editmode:raw16-generic'),
  editmodeAppleRaw16: request<
    [filePath: string, options?: AppleRawDecodeOptions],
    Outcome<Ticketed<AppleRawDecode>>
  >('editmode:apple-raw16'),
  editmodeAppleRawProbe: request<[filePath: string], AppleRawProbeResult | null>('editmode:apple-raw-probe'),
  editmodeHeifRaw16: request<[filePath: string, options?: Cancellable], Outcome<Ticketed<Raw16Decode>>>(
    'editmode:heif-raw16',
  ),
  /** The largest embedded JPEG as a data URL. */
  editmodeRawEmbeddedPreview: request<[filePath: string], string | null>('editmode:raw-embedded-preview'),
  /** Ends the window's cancellable decode. */
  editmodeCancelDecode: notice<[]>('editmode:cancel-decode'),
  /** Decodes into the cache when nothing else is to do. Replaces the last order of that purpose; null withdraws it. */
  editmodePrefetchDecode:
    notice<[purpose: 'editor' | 'export', order: DecodeOrder | null]>('editmode:prefetch-decode'),
  editmodeInstalledEngines: request<[], InstalledEngines>('editmode:installed-engines'),

  rawGetSettings: request<[], RawSettings>('raw:get-settings'),
  rawSetSettings: request<[patch: Partial<RawSettings>], { ok: true; settings: RawSettings }>(
    'raw:set-settings',
  ),
  rawCameraMatchSet: request<[filePath: string, matchKey: string, match: RawCameraMatch], { ok: boolean }>(
    'raw-camera-match:set',
  ),
  librawAutoEvSet: request<[filePath: string, ev: number], { ok: boolean }>('libraw-auto-ev:set'),

  editmodeLensfunProbe: request<[shot: LensfunProbeRequest], LensfunProbeResult>('editmode:lensfun-probe'),
  editmodeLensfunResolve: request<[shot: LensfunResolveRequest], LensfunResolveResult>(
    'editmode:lensfun-resolve',
  ),
  rawGetLensfunDbStatus: request<[], LensfunDbStatus>('raw:get-lensfun-db-status'),
  rawImportLensfunDb: request<[sourcePath: string], LensfunDbStatus>('raw:import-lensfun-db'),
  rawResetLensfunDb: request<[], LensfunDbStatus>('raw:reset-lensfun-db'),

  editmodeCacheStats: request<[], DecodeCacheStats>('editmode:cache-stats'),
  editmodeCacheSetBudget: request<[bytes: number], DecodeCacheStats>('editmode:cache-set-budget'),
  editmodeCacheClear: request<[], void>('editmode:cache-clear'),
};
