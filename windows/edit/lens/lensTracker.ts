/** Keeps the lens decision of the still in the editor up to date, and asks the main process whatever that takes. */
import { createStore, type StoreApi } from 'zustand/vanilla';
import { haveSameItems } from '../../../common/base/memoize.ts';
import type { LensfunProbeRequest } from '../../../common/decoding/lensDatabase.ts';
import { lensChoicesRecord } from '../../../common/edit/lens/modes.ts';
import { decideLens, type LensDecision, type LensLookup } from './decideLens.ts';
import { type LensSubject, lensFactsOf, lensfunRequestOf } from './lensPlan.ts';
import { mayLackEmbeddedLensData, probeLenses, refreshEmbeddedLensData, resolveLensfun } from './requests.ts';

export interface LensTracker {
  /** Holds null while there is no still. */
  decision: Pick<StoreApi<LensDecision | null>, 'getState' | 'getInitialState' | 'subscribe'>;
  /** Does nothing unless something that matters has changed. Null ends all that is under way. */
  update: (subject: LensSubject | null) => void;
  /** Asks the database again although nothing has changed, as after Reset All. */
  probeAgain: () => void;
}

export function createLensTracker(): LensTracker {
  const decision = createStore<LensDecision | null>(() => null);
  const probe = latestAnswer<LensLookup['probe']>(derive);
  const resolve = latestAnswer<LensLookup['profile']>(derive);
  let subject: LensSubject | null = null;
  let probeVersion = 0;
  let refreshedPath: string | undefined;

  const lookup = (): LensLookup => ({
    probe: probe.answer,
    isProbing: probe.isWaiting,
    profile: resolve.answer,
    isResolving: resolve.isWaiting,
  });

  function derive(): void {
    const request = subject && requestOf(subject);
    if (subject && request) {
      const { engine, metadata } = subject;
      probe.ask([engine, metadata, request.width, request.height, probeVersion], () => probeLenses(request));
    } else probe.forget();
    followCandidate(request);
    decision.setState(subject && decideLens(subject, lookup()), true);
  }

  function followCandidate(request: LensfunProbeRequest | null): void {
    const planned = subject && decideLens(subject, lookup());
    const candidateKey = planned?.needsLensfunProfile ? planned.candidate?.key : undefined;
    if (!request || !candidateKey) {
      resolve.forget();
      return;
    }
    const question = { ...request, lensModel: probe.answer?.requestLensModel ?? null, candidateKey };
    const triggers = [JSON.stringify(question), probe.answer];
    // The map of another lens or size must not be drawn in the meantime.
    if (!resolve.wasAsked(triggers)) resolve.forget();
    resolve.ask(triggers, () => resolveLensfun(question));
  }

  /** Has the metadata read again once after a still has opened. They arrive through the window's store. */
  function refreshOnce({ sourcePath, metadata }: LensSubject): void {
    if (sourcePath === refreshedPath || metadata?.embeddedLensCorrectionApplied) return;
    if (!mayLackEmbeddedLensData(sourcePath, metadata)) return;
    refreshedPath = sourcePath;
    void refreshEmbeddedLensData(sourcePath);
  }

  return {
    decision,
    update(next) {
      if (haveSameItems(inputsOf(next), inputsOf(subject))) return;
      if (next?.sourcePath !== subject?.sourcePath) probe.forget();
      subject = next;
      if (next) refreshOnce(next);
      derive();
    },
    probeAgain() {
      probeVersion++;
      derive();
    },
  };
}

function inputsOf(subject: LensSubject | null): unknown[] {
  if (!subject) return [];
  const { sourcePath, engine, metadata, source, sourcePreference, choices, looks = [] } = subject;
  const ofSource = [source?.width, source?.height, source?.isHLG, source?.embeddedLensCorrectionStatus];
  const chosen = lensChoicesRecord.keys.map((key) => choices[key]);
  return [sourcePath, engine, metadata, sourcePreference, ...ofSource, ...chosen, ...looks];
}

/** Null while the database can't be asked about the still, or needn't be. */
function requestOf(subject: LensSubject): LensfunProbeRequest | null {
  const { metadata, source } = subject;
  const hasSize = source !== null && source.width > 0 && source.height > 0;
  return metadata && hasSize && lensFactsOf(subject).isSupported ? lensfunRequestOf(metadata, source) : null;
}

/** One kind of request, sent again when one of its triggers changes. Only the newest one's answer counts. */
function latestAnswer<Answer>(onAnswer: () => void) {
  let asked: readonly unknown[] | null = null;
  const state = {
    answer: null as Answer | null,
    isWaiting: false,
    wasAsked: (triggers: readonly unknown[]) => asked !== null && haveSameItems(asked, triggers),
    /** The previous answer stays until the new one is there. */
    ask(triggers: readonly unknown[], request: () => Promise<Answer>): void {
      if (state.wasAsked(triggers)) return;
      asked = triggers;
      state.isWaiting = true;
      const settle = (answer: Answer | null) => {
        if (asked !== triggers) return;
        state.answer = answer;
        state.isWaiting = false;
        onAnswer();
      };
      request().then(settle, (error) => {
        console.warn('[lens] The lens database gave no answer:', error);
        settle(null);
      });
    },
    forget(): void {
      asked = null;
      state.answer = null;
      state.isWaiting = false;
    },
  };
  return state;
}
