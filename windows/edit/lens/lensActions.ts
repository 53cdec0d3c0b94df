/** What a click in the editor's lens panel changes. Null means: nothing. */
import {
  getNikonSdkLensProfileModeForCorrections,
  type LensChoices,
  type LensCorrectionSource,
} from '../../../common/edit/lens/modes.ts';
import type { LensDecision } from './decideLens.ts';
import { lensPanelOf } from './lensPanel.ts';
import { chosenModesOf, type LensChannel, type LensModes, modesBy, usesSource } from './lensPlan.ts';

/**
 * Without choices, the click only moves the source button and adds nothing to the undo history.
 */
export interface LensChange {
  /** For the edit, as one step of the undo history. Missing when the edit stays as it is. */
  choices?: Partial<LensChoices>;
  /**
   * Takes effect when it comes back as the subject's sourcePreference.
   */
  sourcePreference: LensCorrectionSource | null;
}

export function chooseLensSource(decision: LensDecision, source: LensCorrectionSource): LensChange | null {
  if (!decision.offered[source]) return null;
  const other = source === 'lensfun' ? 'embedded' : 'lensfun';
  // The stored choices may name the other source although it isn't in effect. With the camera's
  // distortion data and a stored "lensfun" for vignetting, the panel shows "embedded"; the click
  // then still has to store embedded and off.
  const storesOther =
    decision.subject.engine === 'libraw' && Object.values(chosenModesOf(decision.subject)).includes(other);
  if (source === lensPanelOf(decision).source && !storesOther) return { sourcePreference: source };
  const modes = modesBy((channel) => (source === 'lensfun' || decision.embedded[channel] ? source : 'off'));
  return { choices: choicesFor(decision, modes), sourcePreference: source };
}

export function switchLensCorrection(
  decision: LensDecision,
  channel: LensChannel,
  isOn: boolean,
): LensChange | null {
  const panel = lensPanelOf(decision);
  // What the SDK does with the camera's data can't be switched.
  if (panel[channel].isDisabled || (decision.subject.engine === 'nikon-sdk' && panel.source === 'embedded'))
    return null;
  // The other channel is stored as the panel shows it, so an automatic choice becomes an explicit
  // one. Turning off vignetting for a lens without distortion correction stores "off" for both.
  const modes = modesBy((each) => ((each === channel ? isOn : panel[each].isOn) ? panel.source : 'off'));
  return { choices: choicesFor(decision, modes), sourcePreference: panel.source };
}

/** A null key goes back to the automatic lens. */
export function pickLens(decision: LensDecision, key: string | null): LensChange {
  const hasLens = Boolean(key ?? decision.lookup.probe?.autoSelectedCandidateKey);
  // With libraw already drawing from the database, changing lenses leaves the switches alone.
  // Otherwise both channels are turned on, or off when there is no lens to go back to.
  const keepsSwitches =
    hasLens && decision.subject.engine === 'libraw' && usesSource(decision.effective, 'lensfun');
  const modes = modesBy(() => (hasLens ? 'lensfun' : 'off'));
  return {
    choices: { ...(keepsSwitches ? {} : choicesFor(decision, modes)), lensfunCandidateKeyOverride: key },
    sourcePreference: hasLens ? 'lensfun' : decision.sourcePreference,
  };
}

/**
 * The SDK's mode covers the database alone, so "embedded" counts as off there.
 */
function choicesFor({ subject }: LensDecision, { distortion, vignette }: LensModes): Partial<LensChoices> {
  if (subject.engine !== 'nikon-sdk')
    return { librawDistortionMode: distortion, librawVignetteMode: vignette };
  return {
    sdkLensProfileMode: getNikonSdkLensProfileModeForCorrections(
      distortion === 'lensfun',
      vignette === 'lensfun',
    ),
  };
}
