/** The sliders of an edit. Range, default, step and label of each are declared here and nowhere else. */
import { clamp, mapValues } from 'es-toolkit';
import { defineRecord, type Infer, numberField } from '../base/record.ts';

/** The stored edit of a file or of an edit variant. */
export interface EditParamsRow {
  /** A display path. */
  filePath: string;
  paramsJson: string;
  cropJson: string | null;
  updatedAt: number;
}

/** The two texts of a stored edit. */
export type EditPayload = Pick<EditParamsRow, 'paramsJson' | 'cropJson'>;

export const isSamePayload = (one: EditPayload | null, other: EditPayload | null): boolean =>
  one?.paramsJson === other?.paramsJson && one?.cropJson === other?.cropJson;

const EXPOSURE_DRAG_STEP = 0.01;
const TONE_DRAG_STEP = 0.01;
export const DEHAZE_STEP = 0.2;
export const EXPOSURE_NUDGE_STEP = 0.1;
export const STANDARD_NUDGE_STEP = 1;

interface SliderOptions {
  min: number;
  max: number;
  step?: number;
  default?: number;
  /** Decimals shown. */
  fixed?: number;
  /** Follows the shown value. */
  unit?: string;
}

function slider({ step = TONE_DRAG_STEP, fixed = 0, unit = '', ...range }: SliderOptions) {
  return { ...numberField({ ...range, readsAsStored: true }), step, fixed, unit };
}

const twoWay = slider({ min: -100, max: 100 });
const oneWay = slider({ min: 0, max: 100 });
const keystone = slider({ min: -100, max: 100, step: 0.1, fixed: 1 });

/** The order is that of the stored text, of every list of sliders and of keyboard navigation. */
export const editParamsRecord = defineRecord({
  /** In stops. */
  exposure: slider({ min: -5, max: 5, step: EXPOSURE_DRAG_STEP, fixed: 2 }),
  brightness: twoWay,
  periphery: twoWay,
  contrast: twoWay,
  highlights: twoWay,
  shadows: twoWay,
  whites: twoWay,
  blacks: twoWay,
  colorTone: twoWay,
  vibrance: twoWay,
  saturation: twoWay,
  /** A number field, not a slider. 0, outside its range, leaves the camera's white balance. */
  fixedKelvin: slider({ min: 2000, max: 15000, step: 50, unit: 'K' }),
  temperature: slider({ min: -150, max: 150 }),
  tint: twoWay,
  sharpness: oneWay,
  texture: twoWay,
  clarity: twoWay,
  dehaze: slider({ min: -100, max: 100, step: DEHAZE_STEP, fixed: 1 }),
  luminanceNR: oneWay,
  colorNR: oneWay,
  /** Positive turns the picture counter-clockwise. */
  rotation: slider({ min: -45, max: 45, step: 0.1, fixed: 1, unit: '°' }),
  cropSize: slider({ min: 1, max: 100, step: 1, default: 100, unit: '%' }),
  transformH: keystone,
  transformV: keystone,
});

export type EditParams = Readonly<Infer<typeof editParamsRecord>>;
type ParamKey = keyof EditParams;
export type SliderKey = Exclude<ParamKey, 'fixedKelvin'>;

export const DEFAULT_PARAMS: EditParams = editParamsRecord.default;

/** What is missing or no finite number takes its default. Nothing is clamped. */
export const normalizeEditParams: (value: unknown) => EditParams = editParamsRecord.normalize;

export interface SliderDef extends Readonly<Required<SliderOptions>> {
  readonly key: SliderKey;
  readonly label: `edit.slider.${SliderKey}`;
}

const { fixedKelvin, ...sliderFields } = editParamsRecord.fields;

export const FIXED_KELVIN = fixedKelvin;

export const SLIDER_DEF_MAP: Readonly<Record<SliderKey, SliderDef>> = mapValues(
  sliderFields,
  ({ parse: _parse, ...range }, key): SliderDef => ({ key, label: `edit.slider.${key}`, ...range }),
);
export const SLIDER_DEFS: readonly SliderDef[] = Object.values(SLIDER_DEF_MAP);
export const ALL_SLIDER_KEYS: readonly SliderKey[] = SLIDER_DEFS.map(({ key }) => key);

export const isSliderKey = (key: unknown): key is SliderKey => ALL_SLIDER_KEYS.some((each) => each === key);

export const SLIDER_GROUPS = [
  {
    label: 'edit.group.tone',
    keys: ['exposure', 'brightness', 'periphery', 'contrast', 'highlights', 'shadows', 'whites', 'blacks'],
  },
  { label: 'edit.group.color', keys: ['colorTone', 'vibrance', 'saturation'] },
  { label: 'edit.group.colorBalance', keys: ['temperature', 'tint'] },
  {
    label: 'edit.group.detail',
    keys: ['sharpness', 'texture', 'clarity', 'dehaze', 'luminanceNR', 'colorNR'],
  },
] as const satisfies { label: string; keys: SliderKey[] }[];

export const GEOMETRY_SLIDER_KEYS: readonly SliderKey[] = ['rotation', 'transformH', 'transformV'];

/** The sliders of the crop tool. While it is on, the keys A and Z step through them. */
export const CROP_AZ_KEYS: readonly SliderKey[] = [...GEOMETRY_SLIDER_KEYS, 'cropSize'];
/** All other sliders. While the crop tool is off, the keys A and Z step through them. */
export const MAIN_AZ_KEYS: readonly SliderKey[] = ALL_SLIDER_KEYS.filter(
  (key) => !CROP_AZ_KEYS.includes(key),
);

export function clampToSlider(key: SliderKey, value: number): number {
  const { min, max } = SLIDER_DEF_MAP[key];
  return clamp(value, min, max);
}

/** The values to draw with: a stored number may lie far outside its slider's range. */
export function paramsInRange(params: EditParams): EditParams {
  return mapValues(params, (value, key) => (isSliderKey(key) ? clampToSlider(key, value) : value));
}

/** The nearest multiple of the step (halves up) within the slider's range, free of rounding noise. */
export function snapValue(key: SliderKey, value: number, step = SLIDER_DEF_MAP[key].step): number {
  const snapped = clampToSlider(key, Math.round(value / step) * step);
  return Number(snapped.toFixed(SLIDER_DEF_MAP[key].fixed + 2));
}

/** As the texts over the picture and a controller show a value: always with its sign. */
export function formatSliderForDisplay(key: SliderKey, value: number): string {
  const { fixed, unit } = SLIDER_DEF_MAP[key];
  return `${value >= 0 ? '+' : ''}${fixed > 0 ? value.toFixed(fixed) : Math.round(value)}${unit}`;
}

/** A wheel that moves down or right lowers a value. */
export function wheelDirectionFromAmount(amount: number, isInverted: boolean): 1 | -1 {
  return amount > 0 === isInverted ? 1 : -1;
}

/** The white balance to decode with; null for the camera's own. */
export function fixedKelvinOf({ fixedKelvin: kelvin }: Pick<EditParams, 'fixedKelvin'>): number | null {
  return kelvin >= FIXED_KELVIN.min && kelvin <= FIXED_KELVIN.max ? kelvin : null;
}
