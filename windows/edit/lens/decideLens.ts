import type { LensCandidate, LensfunProbeResult } from '../../../common/decoding/lensDatabase.ts';
import {
  getNikonSdkLensProfileModeForCorrections,
  type LensCorrectionSource,
} from '../../../common/edit/lens/modes.ts';
import {
  type LensCorrectionProfile,
  lensCorrectionProfileMatchesSourceSize,
} from '../../../common/edit/lens/profile.ts';
import {
  chosenModesOf,
  type LensFacts,
  type LensModes,
  type LensSubject,
  lensFactsOf,
  usesSource,
  wantedModesOf,
} from './lensPlan.ts';
import { effectiveModesOf, profileToDraw } from './profileToDraw.ts';

export interface LensfunProbeState extends LensfunProbeResult {
  /** The lens model that the candidates were found with; null when they were found without. */
  requestLensModel: string | null;
}

/** What the lens database has answered so far. */
export interface LensLookup {
  probe: LensfunProbeState | null;
  isProbing: boolean;
  /** Of the lens in effect. */
  profile: LensCorrectionProfile | null;
  isResolving: boolean;
}

export interface LensDecision extends LensFacts {
  subject: LensSubject;
  /** What the database has answered, without a profile that doesn't fit the source. */
  lookup: LensLookup;
  /** The lens of the database that is in effect: the user's pick, or else the automatic one. */
  candidate: LensCandidate | null;
  /** Which sources the user can choose between. */
  offered: Record<LensCorrectionSource, boolean>;
  /** The source that the user prefers, if it is offered. */
  sourcePreference: LensCorrectionSource | null;
  wanted: LensModes;
  /** The wanted modes, without those that the lens's profile doesn't offer. */
  effective: LensModes;
  /** The map to draw with. It stays the same object while the correction stays the same. */
  effectiveCorrectionProfile: LensCorrectionProfile | null;
  /** Changes whenever the correction does; null without one. Auto tone notes it with its analysis. */
  effectiveLensCorrectionSignature: string | null;
  /** Whether the candidate's profile is needed, to draw with or to show what it offers. */
  needsLensfunProfile: boolean;
  /** Whether the correction may still change by itself. */
  lensCorrectionAnalysisPending: boolean;
}

export function decideLens(subject: LensSubject, answers: LensLookup): LensDecision {
  const { source } = subject;
  const facts = lensFactsOf(subject);
  const fitsSource =
    source && lensCorrectionProfileMatchesSourceSize(answers.profile, source.width, source.height);
  const lookup = fitsSource ? answers : { ...answers, profile: null };

  const candidates = (facts.isSupported && lookup.probe?.candidates) || [];
  const candidate =
    candidates.find(({ key }) => key === subject.choices.lensfunCandidateKeyOverride) ??
    candidates.find(({ key }) => key === lookup.probe?.autoSelectedCandidateKey) ??
    null;
  const offered = offeredSources(subject, facts, candidates.length > 0);
  const sourcePreference =
    subject.sourcePreference && offered[subject.sourcePreference] ? subject.sourcePreference : null;

  const wanted = wantedModesOf(subject, facts, candidate !== null, sourcePreference);
  const effective = effectiveModesOf(wanted, lookup.profile);
  const profile = profileToDraw(subject, effective, lookup.profile);
  const showsLensfun = sourcePreference === 'lensfun' || (offered.lensfun && !offered.embedded);
  return {
    ...facts,
    subject,
    lookup,
    candidate,
    offered,
    sourcePreference,
    wanted,
    effective,
    effectiveCorrectionProfile: profile,
    effectiveLensCorrectionSignature: profile && signatureOf(subject, wanted, effective, profile),
    needsLensfunProfile: candidate !== null && (showsLensfun || usesSource(wanted, 'lensfun')),
    lensCorrectionAnalysisPending: facts.isSupported && isPending(subject, lookup),
  };
}

function offeredSources(
  { engine }: LensSubject,
  { isAlreadyCorrected, embedded }: LensFacts,
  hasCandidates: boolean,
) {
  // The SDK applies the camera's data itself, or not at all.
  if (engine === 'nikon-sdk')
    return { embedded: isAlreadyCorrected, lensfun: !isAlreadyCorrected && hasCandidates };
  return { embedded: embedded.distortion || embedded.vignette, lensfun: hasCandidates };
}

/** Stored edits contain the signature, so its form must not change. */
function signatureOf(
  { engine, sourcePath, source }: LensSubject,
  wanted: LensModes,
  effective: LensModes,
  { candidateKey, gridSize }: LensCorrectionProfile,
): string {
  const sdkMode = getNikonSdkLensProfileModeForCorrections(
    wanted.distortion !== 'off',
    wanted.vignette !== 'off',
  );
  const modes =
    engine === 'nikon-sdk' ? [sdkMode, 'off', 'off'] : ['off', effective.distortion, effective.vignette];
  return [engine, sourcePath, ...modes, candidateKey, source?.width, source?.height, gridSize].join('|');
}

function isPending(subject: LensSubject, { probe, isProbing, isResolving }: LensLookup): boolean {
  const mayCorrect = subject.engine === 'libraw' || Object.values(chosenModesOf(subject)).includes('lensfun');
  return mayCorrect && (!subject.source || isProbing || isResolving || (subject.metadata !== null && !probe));
}
