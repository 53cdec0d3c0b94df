/** The automatic tone correction, kept apart from what the user has set by hand so that it can be scaled and undone. */
import { clamp, mapValues, pick } from 'es-toolkit';
import {
  booleanField,
  defineRecord,
  enumField,
  type Infer,
  nullable,
  numberField,
  required,
  stringField,
} from '../base/record.ts';
import { clampToSlider, type EditParams, SLIDER_DEF_MAP } from './editParams.ts';
import {
  curveFunction,
  curvePoints,
  DEFAULT_TONE_CURVE_POINTS,
  encodeCurve,
  type ToneCurvePoints,
  toneCurveField,
} from './toneCurve.ts';

export const AUTO_TONE_KEYS = [
  'exposure',
  'highlights',
  'shadows',
  'whites',
  'blacks',
  'contrast',
  'vibrance',
] as const;
type AutoToneKey = (typeof AUTO_TONE_KEYS)[number];
export type AutoToneValues = Readonly<Record<AutoToneKey, number>>;

export const AUTO_TONE_BOUNDS = pick(SLIDER_DEF_MAP, AUTO_TONE_KEYS);

/** In percent; 100 is the correction as it was measured. */
export const AUTO_TONE_AMOUNT = numberField({ default: 100, min: 0, max: 150 });

const curveRecord = defineRecord({
  /** The master curve before the correction, and after it. */
  base: required(toneCurveField),
  target: required(toneCurveField),
  /** Whether curves were switched on before the correction. */
  enabled: booleanField(),
});

const layerRecord = defineRecord({
  version: enumField([2]),
  curve: { default: undefined, parse: curveRecord.parse },
  enabled: booleanField(true),
  amount: AUTO_TONE_AMOUNT,
  cameraMatchAmount: numberField({ min: 0, max: 100 }),
  cameraMatchSignature: nullable(stringField()),
  lensCorrectionSignature: nullable(stringField()),
  contribution: required(defineRecord(mapValues(AUTO_TONE_BOUNDS, () => numberField()))),
  manualBase: required(
    defineRecord(mapValues(AUTO_TONE_BOUNDS, ({ min, max }) => numberField({ min, max }))),
  ),
});

export type AutoToneCurve = Readonly<Infer<typeof curveRecord>>;

/**
 * The amount of camera match and the two signatures tell under which camera match and lens correction the layer was
 * measured. When those have changed since, the layer is stale.
 */
export interface AutoToneLayer extends Readonly<Omit<Infer<typeof layerRecord>, 'curve'>> {
  readonly curve?: AutoToneCurve | undefined;
}

export const normalizeAutoToneLayer = (value: unknown): AutoToneLayer | null =>
  layerRecord.parse(value) ?? null;

const strengthOf = ({ enabled, amount }: AutoToneLayer) => (enabled ? amount / 100 : 0);

/** The sliders as the layer sets them. Switched off, it gives exactly what was set by hand. */
export function applyAutoToneLayer(params: EditParams, layer: AutoToneLayer): EditParams {
  const values = mapValues(layer.manualBase, (base, key) =>
    clampToSlider(key, base + layer.contribution[key] * strengthOf(layer)),
  );
  return { ...params, ...values };
}

/**
 * The layer after the user has set some of its sliders by hand. While the layer is on, it then adds nothing to them.
 */
export function withManualValues(layer: AutoToneLayer, values: Partial<AutoToneValues>): AutoToneLayer {
  return {
    ...layer,
    manualBase: { ...layer.manualBase, ...values },
    contribution: { ...layer.contribution, ...(layer.enabled && mapValues(values, () => 0)) },
  };
}

/** The master curve and the curves' switch as the layer sets them; null when it leaves them alone. */
export function autoToneMasterCurve(
  layer: AutoToneLayer,
): { master: ToneCurvePoints; enabled: boolean } | null {
  const { curve } = layer;
  if (!curve) return null;
  const strength = strengthOf(layer);
  if (strength === 0) return { master: curve.base, enabled: curve.enabled };
  const baseAt = curveFunction(curve.enabled ? curve.base : DEFAULT_TONE_CURVE_POINTS);
  const points = curvePoints(curve.target).map(({ x, y }) => ({
    x,
    y: clamp(baseAt(x) + (y - baseAt(x)) * strength, 0, 255),
  }));
  return { master: encodeCurve(points), enabled: true };
}

/** Whether going from one layer to the next has to set the master curve anew. */
export function shouldApplyAutoToneCurve(
  previous: AutoToneLayer | null,
  next: AutoToneLayer | null,
): boolean {
  if (!next?.curve) return false;
  return (
    previous?.curve !== next.curve || previous.enabled !== next.enabled || previous.amount !== next.amount
  );
}
