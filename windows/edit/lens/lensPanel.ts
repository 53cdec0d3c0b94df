/** What the editor's lens panel shows of a decision. */
import type { LensCandidate } from '../../../common/decoding/lensDatabase.ts';
import type { LensCorrectionSource } from '../../../common/edit/lens/modes.ts';
import type { LabelKey } from '../../i18n/index.ts';
import type { LensDecision } from './decideLens.ts';
import { chosenModesOf, type LensChannel, usesSource } from './lensPlan.ts';
import { offersCorrection } from './profileToDraw.ts';

/** A text to translate, or one that is the same in every language. */
export type LensText = { key: LabelKey } | { text: string };

/**
 * The switches sit on the panel under their channel's name, so that a click can look up its own by
 * channel.
 */
export interface LensPanel extends Record<LensChannel, { isOn: boolean; isDisabled: boolean }> {
  /** The source that is shown as current. */
  source: LensCorrectionSource;
  status: LensText;
  /**
   * Fringes share the distortion switch. A profile with both reads "Distortion / TCA" and one with
   * fringes alone "TCA"; the camera's data read "Distortion".
   */
  geometryLabel: 'Distortion' | 'Distortion / TCA' | 'TCA';
  /** The text on the button that opens the list of lenses. Without lenses, it is shown in place of the button. */
  profileLabel: LensText;
  /**
   * Equals the key of the maker's group in the list; null without a lens in effect.
   */
  selectedMakerKey: string | null;
}

export interface LensfunMakerGroup {
  key: string;
  label: string;
  candidates: LensCandidate[];
}

export function lensPanelOf(decision: LensDecision): LensPanel {
  // decideLens has already dropped a preference for a source that isn't offered, so it can be
  // taken as it is.
  const source = decision.sourcePreference ?? inferSource(decision);
  const corrections = source === 'lensfun' ? decision.lookup.profile?.availableCorrections : undefined;
  const withFringes = corrections?.distortion ? 'Distortion / TCA' : 'TCA';
  return {
    source,
    status: statusOf(decision),
    distortion: switchOf(decision, source, 'distortion'),
    vignette: switchOf(decision, source, 'vignette'),
    geometryLabel: corrections?.tca ? withFringes : 'Distortion',
    profileLabel: profileLabelOf(decision),
    selectedMakerKey: decision.candidate && makerKeyOf(decision.candidate),
  };
}

const isUnderSdk = ({ subject }: LensDecision) => subject.engine === 'nikon-sdk';

/** The user wants the database, but no lens of it is in effect. */
function awaitsSelection(decision: LensDecision): boolean {
  // This asks for the chosen modes, because wantedModesOf turns the database off as soon as there
  // is no lens, and the wish would be lost.
  if (decision.candidate || usesSource(decision.effective, 'embedded')) return false;
  if (isUnderSdk(decision) && decision.isAlreadyCorrected) return false;
  return Object.values(chosenModesOf(decision.subject)).includes('lensfun');
}

/**
 * What is drawn or awaited decides first. The wanted modes matter when the profile lacks the
 * correction: "lensfun" chosen for distortion with a lens that only has vignetting still shows the
 * database as the source.
 */
function inferSource(decision: LensDecision): LensCorrectionSource {
  const { wanted, effective, offered } = decision;
  if (usesSource(effective, 'lensfun') || awaitsSelection(decision)) return 'lensfun';
  if (isUnderSdk(decision)) return 'embedded';
  return usesSource(wanted, 'lensfun') || (offered.lensfun && !offered.embedded) ? 'lensfun' : 'embedded';
}

function switchOf(decision: LensDecision, source: LensCorrectionSource, channel: LensChannel) {
  const { effective, embedded, lookup, isAlreadyCorrected } = decision;
  // A channel corrected from the other source shows as off here.
  const isOn = effective[channel] === source;
  if (source === 'lensfun') return { isOn, isDisabled: !offersCorrection(lookup.profile, channel) };
  // Once the SDK has applied the camera's data, the switch is on and locked.
  if (isUnderSdk(decision)) return { isOn: isAlreadyCorrected, isDisabled: isAlreadyCorrected };
  return { isOn, isDisabled: !embedded[channel] };
}

function statusOf(decision: LensDecision): LensText {
  // Has to come first: for corrected pixels the wanted modes are off, and the status would end up
  // as edit.off.
  if (isUnderSdk(decision) && decision.isAlreadyCorrected) return { key: 'edit.lens.include' };
  const isUnknown = decision.isStateUnknown && !isUnderSdk(decision);
  return (
    lensfunStatusOf(decision) ??
    embeddedStatusOf(decision) ?? { key: isUnknown ? 'edit.unknown' : 'edit.off' }
  );
}

/**
 * Null leaves the status to the camera's data, and after that to "unknown" or "off". That also
 * happens when a resolve has ended without a profile.
 */
function lensfunStatusOf(decision: LensDecision): LensText | null {
  const { wanted, effective, lookup } = decision;
  if (awaitsSelection(decision)) return { key: 'edit.lens.selectProfile' };
  if (!usesSource(wanted, 'lensfun')) return null;
  // Checked before the profile, so that the text of an earlier lens doesn't stand while the next
  // one is resolved.
  if (lookup.isResolving) return { text: 'Lensfun...' };
  if (!lookup.profile) return null;
  return usesSource(effective, 'lensfun')
    ? { text: lookup.profile.candidateLabel }
    : { key: 'edit.lens.noCorrection' };
}

/**
 * Gives null when neither channel uses the camera's data.
 */
function embeddedStatusOf({ effective: { distortion, vignette } }: LensDecision): LensText | null {
  if (distortion !== 'embedded') return vignette === 'embedded' ? { key: 'edit.lens.includeVignette' } : null;
  return { key: vignette === 'embedded' ? 'edit.lens.include' : 'edit.lens.includeDistortion' };
}

function profileLabelOf({ candidate, lookup: { probe, isProbing } }: LensDecision): LensText {
  if (candidate) return { text: candidate.label };
  // The list is there but nothing was picked or matched, as after a search without the lens name.
  if (probe?.candidates.length) return { key: 'edit.lens.selectProfile' };
  // Reached only without candidates, so a list that is already there stays in view during another
  // probe.
  if (isProbing) return { key: 'edit.lens.loading' };
  // An empty error text falls back to the fixed one too.
  if (probe && !probe.ok) return { text: probe.error || 'lensfun helper / DB unavailable' };
  return { key: 'edit.lens.noProfiles' };
}

/**
 * The panel and the groups both take their key from here, or the selected maker wouldn't be found.
 * " Acme" and "ACME" both give "acme", and a blank maker gets a key of its own.
 */
const makerKeyOf = ({ maker }: LensCandidate) => maker.trim().toLowerCase() || '__unknown__';
const getLensfunMakerLabel = (maker = '') => maker.trim() || 'Unknown Maker';
/**
 * The fixed locale keeps the order the same in whatever language the user has set.
 */
const byLabel = (some: { label: string }, other: { label: string }) =>
  some.label.localeCompare(other.label, 'en');

/**
 * The group's label is the spelling of its first candidate as passed in, before sorting. The
 * lenses are sorted into a copy, so the caller's array keeps its order. "Unknown Maker" is sorted
 * by its label like the others.
 */
export function lensfunMakerGroups(candidates: readonly LensCandidate[]): LensfunMakerGroup[] {
  return [...Map.groupBy(candidates, makerKeyOf)]
    .map(([key, group]) => ({
      key,
      label: getLensfunMakerLabel(group[0]?.maker),
      candidates: group.toSorted(byLabel),
    }))
    .sort(byLabel);
}
