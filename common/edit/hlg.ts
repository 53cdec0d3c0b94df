/** An HLG NEF becomes an HDR HEIF in the camera maker's SDK, which honours only some of the sliders. */
import { mapValues, pick } from 'es-toolkit';
import { asObject, type UnknownRecord } from '../base/json.ts';
import { isHlgHeifAllowedSliderKey } from '../export/hlgHeif.ts';
import { AUTO_TONE_KEYS, type AutoToneLayer } from './autoToneLayer.ts';
import { ALL_SLIDER_KEYS, DEFAULT_PARAMS, type EditParams } from './editParams.ts';

/** Resets the sliders that the SDK doesn't honour. Answers the same object when there is nothing to reset. */
export function stripUnsupportedHlgHeifParams(params: EditParams): EditParams {
  const moved = ALL_SLIDER_KEYS.filter(
    (key) => !isHlgHeifAllowedSliderKey(key) && params[key] !== DEFAULT_PARAMS[key],
  );
  return moved.length > 0 ? { ...params, ...pick(DEFAULT_PARAMS, moved) } : params;
}

/** Removes from an auto tone the sliders that the SDK doesn't honour. Answers the same object when there are none. */
export function sanitizeHlgHeifAutoToneLayer(layer: AutoToneLayer): AutoToneLayer {
  const { contribution, manualBase } = layer;
  const isClean = AUTO_TONE_KEYS.every(
    (key) =>
      isHlgHeifAllowedSliderKey(key) || (contribution[key] === 0 && manualBase[key] === DEFAULT_PARAMS[key]),
  );
  if (isClean) return layer;
  return {
    ...layer,
    contribution: mapValues(contribution, (value, key) => (isHlgHeifAllowedSliderKey(key) ? value : 0)),
    manualBase: mapValues(manualBase, (value, key) =>
      isHlgHeifAllowedSliderKey(key) ? value : DEFAULT_PARAMS[key],
    ),
  };
}

/** Takes what a stored auto tone has added out of the sliders that are not honoured; the user's own values stay. */
export function sanitizePersistedHlgAutoToneParams(
  params: EditParams,
  cropState: UnknownRecord | null,
): EditParams {
  const layer = asObject(cropState?.autoTone);
  if (layer?.version !== 2 || layer.enabled !== true) return params;
  let sanitized = params;
  for (const key of ALL_SLIDER_KEYS.filter((each) => !isHlgHeifAllowedSliderKey(each))) {
    const added = asObject(layer.contribution)?.[key];
    const byHand = asObject(layer.manualBase)?.[key];
    if (typeof added === 'number' && added !== 0 && Number.isFinite(byHand))
      sanitized = { ...sanitized, [key]: byHand };
  }
  return sanitized;
}
