/** Auto tone as changes of an edit. The proposal stays a layer over the user's own values, and never piles up. */
import { clamp, mapValues, pick } from 'es-toolkit';
import {
  AUTO_TONE_AMOUNT,
  AUTO_TONE_KEYS,
  type AutoToneCurve,
  type AutoToneLayer,
  type AutoToneValues,
  applyAutoToneLayer,
  shouldApplyAutoToneCurve,
} from '../autoToneLayer.ts';
import { type Edit, withAutoToneCurve } from '../edit.ts';
import { CROP_AZ_KEYS, type EditParams } from '../editParams.ts';
import { sanitizeHlgHeifAutoToneLayer } from '../hlg.ts';
import { DEFAULT_TONE_CURVE_POINTS } from '../toneCurve.ts';
import type { ToneStatistics } from './measureTone.ts';
import { proposeTone, type ToneProposal, toneCurveOf } from './proposeTone.ts';

/** How long camera match and lens correction must have been at rest before the picture is measured again. */
export const AUTO_TONE_REANALYSIS_DELAY_MS = 220;
/** With saturation and vibrance both as low as this, the user has made the picture black and white. */
const MONOCHROME_AT = -95;

/** The camera match and the lens correction under which a layer was measured. */
export type AutoToneConditions = Pick<
  AutoToneLayer,
  'cameraMatchAmount' | 'cameraMatchSignature' | 'lensCorrectionSignature'
>;

/**
 * What has asked for auto tone. The Auto button, and whatever acts like it, works through a curve. The key sets only
 * sliders unless the layer has a curve already. A reanalysis, which runs unasked, does as the key does, and also leaves
 * sliders alone that were set by hand.
 */
export type AutoToneCause = 'button' | 'key' | 'reanalysis';

export interface AutoToneRequest {
  cause: AutoToneCause;
  conditions: AutoToneConditions;
  takesCurves: boolean;
  /** The camera maker's SDK doesn't honour all sliders in an HLG picture. */
  isHlgSdkMode: boolean;
}

/** Whether auto tone sets the master curve. The picture is then to be measured without its curves. */
export const autoToneUsesCurve = (edit: Edit, cause: AutoToneCause) =>
  cause === 'button' || edit.autoTone?.curve !== undefined;

/** The sliders to measure with: the picture's framing and white balance, and nothing else. */
export function paramsForAutoTone(params: EditParams): EditParams {
  return { ...mapValues(params, () => 0), ...pick(params, [...CROP_AZ_KEYS, 'fixedKelvin']) };
}

/** The edit with a new layer in place of the one it had, at the same amount. */
export function withAutoTone(edit: Edit, statistics: ToneStatistics, request: AutoToneRequest): Edit {
  const { cause, conditions, takesCurves, isHlgSdkMode } = request;
  const previous = edit.autoTone;
  const manualBase = previous?.manualBase ?? pick(edit.params, AUTO_TONE_KEYS);
  const proposal = proposeTone(statistics);
  const curve = takesCurves && autoToneUsesCurve(edit, cause) ? curveFor(edit, proposal) : undefined;

  const isMonochrome = edit.params.saturation <= MONOCHROME_AT && manualBase.vibrance <= MONOCHROME_AT;
  const contribution: AutoToneValues = mapValues(proposal.sliders, (value, key) => {
    if (cause === 'reanalysis' && previous?.contribution[key] === 0) return 0;
    if (key === 'vibrance') return isMonochrome ? 0 : value;
    return curve && key !== 'exposure' ? 0 : value;
  });

  const amount = previous?.amount ?? AUTO_TONE_AMOUNT.default;
  const layer: AutoToneLayer = {
    version: 2,
    curve,
    enabled: true,
    amount,
    ...conditions,
    contribution,
    manualBase,
  };
  return withLayer(edit, isHlgSdkMode ? sanitizeHlgHeifAutoToneLayer(layer) : layer);
}

function curveFor(edit: Edit, proposal: ToneProposal): AutoToneCurve {
  const { base, enabled } = edit.autoTone?.curve ?? {
    base: edit.toneCurveChannels.master,
    enabled: edit.toneCurveEnabled,
  };
  return { base, target: toneCurveOf(proposal, enabled ? base : DEFAULT_TONE_CURVE_POINTS), enabled };
}

function withLayer(edit: Edit, layer: AutoToneLayer): Edit {
  const next = { ...edit, autoTone: layer, params: applyAutoToneLayer(edit.params, layer) };
  return shouldApplyAutoToneCurve(edit.autoTone, layer) ? withAutoToneCurve(next) : next;
}

/**
 * Switches the layer and sets its amount; the same edit when that changes nothing. A layer that is missing or stale
 * can't just be switched on: then the answer is the analysis to run instead.
 */
export function updateAutoToneLayer(
  edit: Edit,
  change: { enabled: boolean; amount?: number },
  conditions: AutoToneConditions,
): { edit: Edit } | { analyse: AutoToneCause } {
  const layer = edit.autoTone;
  const { enabled } = change;
  if (!layer) return enabled ? { analyse: 'button' } : { edit };
  if (enabled && !layer.enabled && isAutoToneStale(layer, conditions)) return { analyse: 'reanalysis' };

  const amount = clamp(change.amount ?? layer.amount, AUTO_TONE_AMOUNT.min, AUTO_TONE_AMOUNT.max);
  if (enabled === layer.enabled && amount === layer.amount) return { edit };
  return { edit: withLayer(edit, { ...layer, enabled, amount }) };
}

/** Whether the layer was measured under other conditions. That the file has moved is no such change. */
export function isAutoToneStale(layer: AutoToneLayer, conditions: AutoToneConditions): boolean {
  return (
    layer.cameraMatchAmount !== conditions.cameraMatchAmount ||
    layer.cameraMatchSignature !== conditions.cameraMatchSignature ||
    withoutPath(layer.lensCorrectionSignature) !== withoutPath(conditions.lensCorrectionSignature)
  );
}

/**
 * In a lens signature, the file's path stands between the engine and the three modes, and may itself hold the
 * separator.
 */
const withoutPath = (lensSignature: string | null) =>
  lensSignature?.replace(/\|.*?\|(?=(?:[a-z-]*\|){3})/s, '|');
