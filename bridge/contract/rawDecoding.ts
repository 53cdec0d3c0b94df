import type { Outcome } from '../../common/base/outcome.ts';
import type {
  LensfunDbStatus,
  LensfunProbeRequest,
  LensfunProbeResult,
  LensfunResolveRequest,
  LensfunResolveResult,
} from '../../common/decoding/lensDatabase.ts';
import type {
  AppleRawDecode,
  AppleRawDecodeOptions,
  AppleRawProbeResult,
  NikonDecodeOptions,
  Raw16Decode,
  RawDeveloperDecode,
  RawDeveloperOptions,
} from '../../common/decoding/rawDecoding.ts';
import type { RawSettings } from '../../common/decoding/rawSettings.ts';
import type { RawCameraMatch } from '../../common/edit/cameraMatch.ts';
import { request } from './kinds.ts';

/** The decoded images that the main process keeps. */
export interface DecodeCacheStats {
  entries: number;
  approxBytes: number;
  /** In entries. */
  capacity: number;
}

export const rawDecoding = {
  editmodeNefRaw16: request<[filePath: string, options?: NikonDecodeOptions], Outcome<Raw16Decode>>(
    'editmode:nef-raw16',
  ),
  editmodeRaw16Generic: request<
    [filePath: string, options?: RawDeveloperOptions],
    Outcome<RawDeveloperDecode>
  >('editmode:raw16-generic'),
  editmodeAppleRaw16: request<[filePath: string, options?: AppleRawDecodeOptions], Outcome<AppleRawDecode>>(
    'editmode:apple-raw16',
  ),
  editmodeAppleRawProbe: request<[filePath: string], AppleRawProbeResult | null>('editmode:apple-raw-probe'),
  editmodeHeifRaw16: request<[filePath: string], Outcome<Raw16Decode>>('editmode:heif-raw16'),
  /** The largest embedded JPEG as a data URL. */
  editmodeRawEmbeddedPreview: request<[filePath: string], string | null>('editmode:raw-embedded-preview'),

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
