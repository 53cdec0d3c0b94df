/** What lens correction asks the main process. */

import { messageOf } from '../../../common/base/errors.ts';
import { isDngPath, isNefPath, isSupportedEditModeRawPath } from '../../../common/decoding/fileKinds.ts';
import type { LensfunProbeRequest, LensfunResolveRequest } from '../../../common/decoding/lensDatabase.ts';
import { hasCompletedEmbeddedLensCorrectionProbe } from '../../../common/edit/lens/embedded/status.ts';
import { type LensCorrectionProfile, NO_LENS_CORRECTIONS } from '../../../common/edit/lens/profile.ts';
import { cameraMakerOf } from '../../../common/metadata/cameraMakers.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { useFileStore } from '../../state/index.ts';
import type { LensfunProbeState } from './decideLens.ts';

/** Whether the file may hold lens data that its record lacks. A DNG brings corrections of its own kind. */
export function mayLackEmbeddedLensData(sourcePath: string, metadata: FileMetadata | null): boolean {
  if (!isSupportedEditModeRawPath(sourcePath) || isDngPath(sourcePath)) return false;
  if (hasCompletedEmbeddedLensCorrectionProbe(metadata)) return false;
  const make = metadata?.cameraMake;
  return isNefPath(sourcePath) || !make || cameraMakerOf(make) !== null;
}

/** Has the file read again, and puts its record into the window's store. Null when that fails. */
export async function refreshEmbeddedLensData(sourcePath: string): Promise<FileMetadata | null> {
  try {
    const { metadata } = await window.vexaAPI.refreshEmbeddedLensCorrectionMetadata(sourcePath);
    if (metadata) useFileStore.getState().batchSetFileMetadata([{ filePath: sourcePath, metadata }]);
    return metadata;
  } catch (error) {
    console.warn('[lens] The record stays as it is:', error);
    return null;
  }
}

/** For a lens model that the database doesn't know, all lenses that fit the camera. Never rejects. */
export async function probeLenses(request: LensfunProbeRequest): Promise<LensfunProbeState> {
  const requestLensModel = request.lensModel;
  try {
    const byName = await window.vexaAPI.editmodeLensfunProbe(request);
    if (byName.ok && byName.candidates.length === 0 && requestLensModel) {
      const byCamera = await window.vexaAPI.editmodeLensfunProbe({ ...request, lensModel: null });
      if (byCamera.ok) return { ...byCamera, requestLensModel: null };
    }
    return { ...byName, requestLensModel };
  } catch (error) {
    return {
      ok: false,
      candidates: [],
      autoSelectedCandidateKey: null,
      autoSelectedCandidateLabel: null,
      availableCorrections: NO_LENS_CORRECTIONS,
      searchMode: 'probe-error',
      error: messageOf(error),
      requestLensModel,
    };
  }
}

export async function resolveLensfun(request: LensfunResolveRequest): Promise<LensCorrectionProfile | null> {
  const { ok, profile } = await window.vexaAPI.editmodeLensfunResolve(request);
  return ok ? profile : null;
}

export async function resolveLensfunWithLensModelFallback(request: LensfunResolveRequest) {
  const profile = await resolveLensfun(request);
  return profile || !request.lensModel?.trim() ? profile : resolveLensfun({ ...request, lensModel: null });
}
