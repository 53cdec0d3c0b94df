/** The lens map of a stored edit, for those who draw it once. */
import type { LensCorrectionProfile } from '../../../common/edit/lens/profile.ts';
import {
  type DecodedSource,
  type LensSubject,
  lensFactsOf,
  lensfunRequestOf,
  usesSource,
  wantedModesOf,
} from './lensPlan.ts';
import { effectiveModesOf, profileToDraw } from './profileToDraw.ts';
import {
  mayLackEmbeddedLensData,
  refreshEmbeddedLensData,
  resolveLensfunWithLensModelFallback,
} from './requests.ts';

type DecodedSubject = LensSubject & { source: DecodedSource };

/**
 * The same map that the editor would draw with. A lens that is not found gives none; only a failing request rejects.
 */
export async function loadLensProfile(given: DecodedSubject): Promise<LensCorrectionProfile | null> {
  const { engine, sourcePath, source, choices } = given;
  const needsRefresh = engine === 'libraw' && mayLackEmbeddedLensData(sourcePath, given.metadata);
  const metadata = (needsRefresh && (await refreshEmbeddedLensData(sourcePath))) || given.metadata;
  if (!metadata) return null;

  const subject = { ...given, metadata };
  // The database has yet to be asked for the lens, so it is taken to have it.
  const wanted = wantedModesOf(subject, lensFactsOf(subject), true);
  const request = {
    ...lensfunRequestOf(metadata, source),
    candidateKey: choices.lensfunCandidateKeyOverride,
  };
  const lensfunProfile = usesSource(wanted, 'lensfun')
    ? await resolveLensfunWithLensModelFallback(request)
    : null;
  return profileToDraw(subject, effectiveModesOf(wanted, lensfunProfile), lensfunProfile);
}
