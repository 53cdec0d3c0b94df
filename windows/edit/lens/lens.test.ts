/*
 * Runs stills through the lens decision against a window whose database handlers answer from two
 * made-up lenses. A case describes what differs from a plain Nikon still, feeds it to a tracker
 * and waits until neither a probe nor a resolve is running. The settled decision is then checked
 * directly, through the panel's view of it, or by a simulated click. The table of corrections also
 * loads the profile without a tracker, so that the two paths can't drift apart. Other cases look
 * at the recorded requests, since how often and with what the database is asked is part of the
 * contract. The database must be installed before the first update or load.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import type {
  LensfunProbeRequest,
  LensfunResolveRequest,
  LensfunResolveResult,
} from '../../../common/decoding/lensDatabase.ts';
import { DEFAULT_LENS_CHOICES, type LensChoices } from '../../../common/edit/lens/modes.ts';
import { buildLensMaps, createIdentityLensCorrectionSample } from '../../../common/edit/lens/profile.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { useFileStore } from '../../state/index.ts';
import { exampleWindow } from '../../state/testing/exampleWindow.ts';
import type { LensDecision } from './decideLens.ts';
import { chooseLensSource, pickLens, switchLensCorrection } from './lensActions.ts';
import { lensPanelOf } from './lensPanel.ts';
import type { LensSubject } from './lensPlan.ts';
import { createLensTracker, type LensTracker } from './lensTracker.ts';
import { loadLensProfile } from './loadLensProfile.ts';

// Stubbed globals would otherwise outlive their test and answer the next one.
afterEach(() => vi.unstubAllGlobals());

/** The database knows "zoom" with all corrections, and "prime" with vignetting alone. */
const LENSES = ['zoom', 'prime'];
/**
 * "prime" has no distortion correction, so a still that wants only distortion from it ends up with
 * nothing to draw. That case is needed for the status edit.lens.noCorrection.
 */
const correctionsOf = (key: string | null) => ({ distortion: key === 'zoom', tca: false, vignetting: true });
/**
 * Names outside the list, such as "odd" or "sold", give null, and so does a missing name.
 */
const knownLens = (name: string | null) => LENSES.find((key) => key === name) ?? null;

/**
 * Answers in three ways. A known name gives both lenses and selects that one, a null name gives
 * both and selects none, and an unknown name gives an empty list. The empty list is what leads to
 * a second probe by the camera alone.
 */
function probeAnswer({ lensModel }: LensfunProbeRequest) {
  const key = knownLens(lensModel);
  const ranges = { minFocal: 1, maxFocal: 1, minAperture: 1, maxAperture: 1, cropFactor: 1, score: 0 };
  const all = LENSES.map((each) => ({ key: each, label: each, maker: 'Acme', model: each, ...ranges }));
  return {
    ok: true,
    candidates: key || !lensModel ? all : [],
    autoSelectedCandidateKey: key,
    autoSelectedCandidateLabel: key,
    availableCorrections: correctionsOf(key),
    searchMode: '',
  };
}

/**
 * An unknown lens is no failure here: ok stays true and the profile is null. A failing database is
 * played by a rejected promise instead.
 */
function resolveAnswer({
  candidateKey,
  lensModel,
  width,
  height,
}: LensfunResolveRequest): LensfunResolveResult {
  // A picked key goes before the lens name, so "prime" picked on a still taken with "zoom"
  // resolves to "prime".
  const key = knownLens(candidateKey) ?? knownLens(lensModel);
  const lens = {
    candidateKey: key ?? '',
    candidateLabel: key ?? '',
    availableCorrections: correctionsOf(key),
  };
  // The profile takes its size from the request, because decideLens drops a profile that doesn't
  // match the size of the source.
  const profile = { ...lens, width, height, ...buildLensMaps(2, createIdentityLensCorrectionSample) };
  return { ok: true, ...lens, searchMode: '', profile: key ? profile : null };
}

/**
 * Handlers passed in come last, so a test can replace one of them and keep the rest of the
 * database.
 */
const withDatabase = (answers: Parameters<typeof exampleWindow>[0] = {}) =>
  exampleWindow({ editmodeLensfunProbe: probeAnswer, editmodeLensfunResolve: resolveAnswer, ...answers });

/**
 * The nested parts are partial as well, so a case names just the fields that matter to it.
 */
type Given = Partial<Omit<LensSubject, 'choices' | 'metadata' | 'source'>> & {
  choices?: Partial<LensChoices>;
  metadata?: FileMetadata;
  source?: Partial<LensSubject['source']>;
};

/**
 * Without arguments this is a libraw still of 600 by 400 from a Nikon with the lens "zoom" and no
 * correction data from the camera. Nested fields are merged one by one, while sourcePath, engine,
 * looks and sourcePreference replace the default whole.
 */
function still({ choices, metadata, source, ...rest }: Given = {}) {
  const subject = {
    sourcePath: '/a.NEF',
    engine: 'libraw',
    choices: { ...DEFAULT_LENS_CHOICES, ...choices },
    metadata: {
      cameraMake: 'NIKON',
      lensModel: 'zoom',
      embeddedLensCorrectionProbeVersion: 2,
      embeddedLensCorrectionProbeStatus: 'none',
      ...metadata,
    },
    source: { width: 600, height: 400, ...source },
    ...rest,
  } satisfies LensSubject;
  return subject;
}

/**
 * Pass a tracker to carry its state over from an earlier call; otherwise a new one starts empty.
 * The condition yields the decision itself, which waitUntil returns once it is truthy. A null
 * decision, a running probe or a running resolve means another try after a millisecond.
 */
async function settled(
  subject: LensSubject,
  tracker: LensTracker = createLensTracker(),
): Promise<LensDecision> {
  tracker.update(subject);
  return vi.waitUntil(
    () => {
      const decision = tracker.decision.getState();
      return decision && !decision.lookup.isProbing && !decision.lookup.isResolving && decision;
    },
    { interval: 1, timeout: 10_000 },
  );
}

const distortion = { embeddedDistortionCoefficients: [0.1, 0, 0] };
const vignette = { embeddedVignetteCoefficients: [0.5, 0, 0] };
const sdk = { engine: 'nikon-sdk' } as const;
const canon = { sourcePath: '/a.cr3', metadata: { cameraMake: 'Canon' } };
/**
 * The key of a drawn profile names the lens followed by the corrections in use. Distortion alone
 * gives zoom|geometry, and vignetting alone gives prime|vignette.
 */
const BOTH = 'zoom|geometry|zoom|vignette';

// An undefined key means that no profile is drawn. In "no mixing", distortion falls to the
// camera's data and the stored choice asks the database for vignetting; wantedModesOf then turns
// vignetting off, which leaves nikon-embedded. In "a picked lens", the name "odd" finds nothing,
// the search by camera finds both lenses, and the override selects "prime".
it.each<[what: string, Given, key: string | undefined, status: string]>([
  ["the camera's data", { metadata: { ...distortion, ...vignette } }, 'nikon-embedded', 'edit.lens.include'],
  ['half of them, not filled up', { metadata: vignette }, 'nikon-embedded', 'edit.lens.includeVignette'],
  [
    'no mixing',
    { metadata: distortion, choices: { librawVignetteMode: 'lensfun' } },
    'nikon-embedded',
    'edit.lens.includeDistortion',
  ],
  [
    'the database on request',
    { metadata: distortion, choices: { librawDistortionMode: 'lensfun' } },
    'zoom|geometry',
    'zoom',
  ],
  ['a Nikon in an unknown state', {}, BOTH, 'zoom'],
  ['a Canon in an unknown state', canon, undefined, 'edit.unknown'],
  [
    'a Canon known to be uncorrected',
    { ...canon, source: { embeddedLensCorrectionStatus: 'not_applied' } },
    BOTH,
    'zoom',
  ],
  ['a lens with vignetting alone', { metadata: { lensModel: 'prime' } }, 'prime|vignette', 'prime'],
  [
    'nothing of what is wanted',
    { metadata: { lensModel: 'prime' }, choices: { librawVignetteMode: 'off' } },
    undefined,
    'edit.lens.noCorrection',
  ],
  [
    'a picked lens',
    { metadata: { lensModel: 'odd' }, choices: { lensfunCandidateKeyOverride: 'prime' } },
    'prime|vignette',
    'prime',
  ],
  ['a pick that is gone', { choices: { lensfunCandidateKeyOverride: 'sold' } }, BOTH, 'zoom'],
  [
    'an unknown lens',
    { metadata: { lensModel: 'odd' }, choices: { librawDistortionMode: 'lensfun' } },
    undefined,
    'edit.lens.selectProfile',
  ],
  [
    'corrected pixels',
    { metadata: distortion, source: { embeddedLensCorrectionStatus: 'applied' } },
    undefined,
    'edit.off',
  ],
  [
    "the decoder's word over the camera's",
    {
      metadata: { ...distortion, embeddedLensCorrectionApplied: true },
      source: { embeddedLensCorrectionStatus: 'not_applied' },
    },
    'nikon-embedded',
    'edit.lens.includeDistortion',
  ],
  ['the SDK, unasked', { ...sdk, metadata: distortion }, undefined, 'edit.off'],
  ['the SDK, asked', { ...sdk, choices: { sdkLensProfileMode: 'vignette' } }, 'zoom|vignette', 'zoom'],
  [
    'the SDK, having corrected',
    { ...sdk, metadata: { embeddedLensCorrectionApplied: true }, choices: { sdkLensProfileMode: 'profile' } },
    undefined,
    'edit.lens.include',
  ],
  ['an HLG look on its way', { looks: ['standard', 'hlg-flat'] }, undefined, 'edit.off'],
  ['another engine', { engine: 'apple-raw', metadata: distortion }, undefined, 'edit.off'],
])('editor and preview agree on %s', async (_what, given, key, status) => {
  withDatabase();
  const decision = await settled(still(given));
  expect(decision.effectiveCorrectionProfile?.candidateKey).toBe(key);
  // A status holds either a translation key or a plain text. Taking the values lets one string in
  // the table stand for both kinds.
  expect(Object.values(lensPanelOf(decision).status)).toEqual([status]);
  expect(decision.lensCorrectionAnalysisPending).toBe(false);
  // The second still is a separate but equal object, so the profiles are compared by content.
  // Where nothing is drawn, both sides must be null.
  expect(await loadLensProfile(still(given))).toEqual(decision.effectiveCorrectionProfile);
});

it('asks the database under the SDK when that is chosen, and twice for a lens', async () => {
  const { requests } = withDatabase();
  const chosen = still({ ...sdk, choices: { sdkLensProfileMode: 'profile' } });
  expect(await loadLensProfile(chosen)).toMatchObject({ candidateKey: BOTH });
  expect(await loadLensProfile(still({ ...sdk, choices: { sdkLensProfileMode: 'off' } }))).toBeNull();
  expect(await loadLensProfile(still({ metadata: { lensModel: 'odd' } }))).toBeNull();
  // The list must match in length too: one request for the chosen SDK profile, none for the mode
  // "off", and two for "odd", first by name and then without it.
  expect(requests.map(([, request]) => request)).toMatchObject([
    { lensModel: 'zoom' },
    { lensModel: 'odd' },
    { lensModel: null },
  ]);
});

describe('in the editor', () => {
  it('looks for an unknown lens by the camera, and resolves it in the same way', async () => {
    const { requests } = withDatabase();
    await settled(
      still({ metadata: { lensModel: 'odd' }, choices: { lensfunCandidateKeyOverride: 'prime' } }),
    );
    // The candidates came from the probe without a lens name, so the resolve must leave the name
    // out as well. Sending "odd" along would ask about a different search from the one that
    // offered "prime".
    expect(requests).toMatchObject([
      ['editmodeLensfunProbe', { lensModel: 'odd', width: 600 }],
      ['editmodeLensfunProbe', { lensModel: null }],
      ['editmodeLensfunResolve', { lensModel: null, candidateKey: 'prime' }],
    ]);
  });

  it('keeps the map while switches come back, and asks again only for a reason', async () => {
    const { requests } = withDatabase();
    const tracker = createLensTracker();
    const subject = still();
    const first = await settled(subject, tracker);
    // Written out in full because stored edits contain this form. For libraw the third field is a
    // fixed "off", followed by the modes of distortion and vignetting, the profile's key, the size
    // and the grid size. The key contains separators of its own.
    expect(first.effectiveLensCorrectionSignature).toBe(
      `libraw|/a.NEF|off|lensfun|lensfun|${BOTH}|600|400|65`,
    );
    // Equal choices in a new object must give back the very same decision, not merely an equal
    // one.
    expect(await settled({ ...subject, choices: { ...subject.choices } }, tracker)).toBe(first);
    await settled({ ...subject, choices: { ...subject.choices, librawVignetteMode: 'off' } }, tracker);
    expect((await settled(subject, tracker)).effectiveCorrectionProfile).toBe(
      first.effectiveCorrectionProfile,
    );
    // One probe and one resolve serve all the updates so far; turning vignetting off and on again
    // costs no request.
    expect(requests).toHaveLength(2);

    // Turning the source on its side makes the 600 by 400 profile unfit. This is checked right
    // after the update, without waiting, since the old map must not be drawn for even a moment.
    tracker.update({ ...subject, source: { width: 400, height: 600 } });
    expect(tracker.decision.getState()).toMatchObject({
      effectiveCorrectionProfile: null,
      lensCorrectionAnalysisPending: true,
    });
    await settled(subject, tracker);
    // Emptied in place, because the fake window keeps adding to this same array.
    requests.length = 0;
    tracker.probeAgain();
    expect(requests).toMatchObject([['editmodeLensfunProbe', {}]]);
  });

  it('drops the answer for a lens that is no longer picked', async () => {
    // Holds the resolves back, so that the test decides in which order they are answered.
    const answers: (() => void)[] = [];
    withDatabase({
      editmodeLensfunResolve: (request: LensfunResolveRequest) =>
        new Promise<LensfunResolveResult>((resolve) => answers.push(() => resolve(resolveAnswer(request)))),
    });
    const tracker = createLensTracker();
    const subject = still();
    const picked = { ...subject, choices: { ...subject.choices, lensfunCandidateKeyOverride: 'prime' } };
    tracker.update(subject);
    // The first resolve must be under way before the pick changes; otherwise there would be no
    // outdated answer to drop.
    await expect.poll(() => answers.length).toBe(1);
    tracker.update(picked);
    // The newer request is answered first and the older one last. A tracker that simply took the
    // latest arrival would end up with "zoom".
    answers[1]?.();
    answers[0]?.();
    expect((await settled(picked, tracker)).effectiveCorrectionProfile?.candidateKey).toBe('prime|vignette');
  });

  it('shows why a probe failed, and lets auto tone go on', async () => {
    withDatabase({ editmodeLensfunProbe: () => Promise.reject(new Error('gone')) });
    const decision = await settled(still());
    expect(lensPanelOf(decision).profileLabel).toEqual({ text: 'gone' });
    // isPending waits for a probe as long as there is none, so a failure has to be recorded as an
    // answer too. Otherwise auto tone would wait forever.
    expect(decision.lensCorrectionAnalysisPending).toBe(false);
  });
});

it('fails, rather than leave the lens out, when the database gives no answer', async () => {
  withDatabase({ editmodeLensfunResolve: () => Promise.reject(new Error('gone')) });
  // Null already means that the still gets no correction, so a failure has to reject to be told
  // apart from it.
  await expect(loadLensProfile(still())).rejects.toThrow('gone');
});

it('has an outdated record read again, once, but never that of a DNG', async () => {
  // The refreshed record has the current probe version and distortion data from the camera,
  // neither of which the outdated one has.
  const fresh = still({ metadata: distortion }).metadata;
  const { requests } = withDatabase({
    refreshEmbeddedLensCorrectionMetadata: () => ({ status: 'coefficients', metadata: fresh }),
  });
  const outdated = (sourcePath: string) =>
    still({ sourcePath, metadata: { embeddedLensCorrectionProbeVersion: 1 } });
  const tracker = createLensTracker();
  // The stills go through one tracker in turn. The second /a.nef still carries the outdated
  // record, yet must not cause another refresh.
  for (const sourcePath of ['/a.dng', '/a.nef', '/a.nef']) await settled(outdated(sourcePath), tracker);
  expect(requests.filter(([name]) => name.startsWith('refresh'))).toEqual([[expect.anything(), '/a.nef']]);
  expect(useFileStore.getState().fileMetadataMap.get('/a.nef')).toBe(fresh);
  // Loading without a tracker refreshes the record too, and must use it at once: only the fresh
  // one has the data behind nikon-embedded.
  expect(await loadLensProfile(outdated('/b.nef'))).toMatchObject({ candidateKey: 'nikon-embedded' });
});

/**
 * Both fields are expected together, since a click that sets modes writes both channels.
 */
const libraw = (librawDistortionMode: string, librawVignetteMode: string) => ({
  librawDistortionMode,
  librawVignetteMode,
});

// Undefined choices cover two results: null, as for a source that is not offered, and a change
// that carries just the source preference, as for the current source. In "a first lens", a null
// key still finds the automatic "zoom", so the still moves from the camera's data to the database
// in both channels.
it.each<
  [
    what: string,
    Given,
    click: (decision: LensDecision) => ReturnType<typeof chooseLensSource>,
    choices: unknown,
  ]
>([
  ['a source that is not offered', {}, (now) => chooseLensSource(now, 'embedded'), undefined],
  ['the current source', { metadata: distortion }, (now) => chooseLensSource(now, 'embedded'), undefined],
  [
    'the current source over a mixed choice',
    { metadata: distortion, choices: { librawVignetteMode: 'lensfun' } },
    (now) => chooseLensSource(now, 'embedded'),
    libraw('embedded', 'off'),
  ],
  [
    'the database under the SDK',
    sdk,
    (now) => chooseLensSource(now, 'lensfun'),
    { sdkLensProfileMode: 'profile' },
  ],
  [
    'a disabled switch',
    { metadata: distortion },
    (now) => switchLensCorrection(now, 'vignette', true),
    undefined,
  ],
  ['a switch', {}, (now) => switchLensCorrection(now, 'distortion', false), libraw('off', 'lensfun')],
  [
    'a switch under the SDK',
    { ...sdk, choices: { sdkLensProfileMode: 'distortion' } },
    (now) => switchLensCorrection(now, 'vignette', true),
    { sdkLensProfileMode: 'profile' },
  ],
  [
    'another lens',
    { choices: { librawVignetteMode: 'off' } },
    (now) => pickLens(now, 'prime'),
    { lensfunCandidateKeyOverride: 'prime' },
  ],
  [
    'a first lens',
    { metadata: distortion },
    (now) => pickLens(now, null),
    { ...libraw('lensfun', 'lensfun'), lensfunCandidateKeyOverride: null },
  ],
])('a click on %s', async (_what, given, click, choices) => {
  withDatabase();
  expect(click(await settled(still(given)))?.choices).toEqual(choices);
});
