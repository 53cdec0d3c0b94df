// A quick likeness of an edit as a chain of ffmpeg's filters, for the moment until the editor has drawn the real one.
// It uses only the few filters that the packaged ffmpeg has, and nothing but numbers enters its text.
import { clamp } from 'es-toolkit';
import { DEFAULT_PARAMS, type EditParams, normalizeEditParams } from '../../../common/edit/editParams.ts';
import { normalizeQuarterTurns } from '../../../common/edit/geometry.ts';
import type { RemoteParams, RemotePreviewState } from '../../../common/remote/messages.ts';

const REMOTE_PREVIEW_MAX_SIZE = 1800;

type Source = Pick<RemotePreviewState, 'sourceOrientation' | 'pixelsUpright'>;

const DEVELOPED_KEYS = [
  'exposure',
  'brightness',
  'contrast',
  'highlights',
  'shadows',
  'whites',
  'blacks',
  'vibrance',
  'saturation',
  'temperature',
  'tint',
  'rotation',
  'cropSize',
] as const;

function valuesOf(params: RemoteParams): EditParams {
  const values = normalizeEditParams(params);
  // A crop size of 0 becomes 1, so the crop filter still has an area to cut.
  return { ...values, cropSize: clamp(values.cropSize, 1, 100) };
}

/** `baseRotation90` counts only the user's quarter turns, not the camera's. */
export function hasRemoteDevelopParams(params: RemoteParams): boolean {
  // Missing values count as their defaults, and a difference of up to 0.0001 counts as none.
  const values = valuesOf(params);
  return (
    normalizeQuarterTurns(params.baseRotation90 ?? 0) !== 0 ||
    DEVELOPED_KEYS.some((key) => Math.abs(values[key] - DEFAULT_PARAMS[key]) > 0.0001)
  );
}

/**
 * The order matters: the picture is turned upright first and framed last, so that the crop is
 * measured on the picture after its rotation.
 */
export function buildRemoteDevelopFilter(params: RemoteParams, source: Source): string {
  const values = valuesOf(params);
  // Vibrance counts a little less than half. Saturation -100 alone gives 0.05, a trace of colour;
  // with vibrance -100 the sum falls below 0 and is held there.
  const saturation = clamp(1 + ((values.saturation + values.vibrance * 0.45) / 100) * 0.95, 0, 2.5);
  return [
    ...orientationFilters(source, params.baseRotation90 ?? 0),
    `scale=w=${REMOTE_PREVIEW_MAX_SIZE}:h=${REMOTE_PREVIEW_MAX_SIZE}:force_original_aspect_ratio=decrease`,
    `lutyuv=y=${clipped(lumaExpression(values))}`,
    `hue=s=${saturation.toFixed(4)}`,
    whiteBalanceFilter(values),
    ...framingFilters(values),
  ].join(',');
}

const [RIGHT, LEFT] = ['transpose=1', 'transpose=2'];
const QUARTER_TURNS = [[], [RIGHT], [RIGHT, RIGHT], [LEFT]];
/**
 * Keyed by EXIF orientation; 1 and unknown values need no filter. The turn must precede the flip:
 * the other way round, 5 and 7 would change places.
 */
const TO_UPRIGHT: Partial<Record<number, string[]>> = {
  2: ['hflip'],
  3: [RIGHT, RIGHT],
  4: [RIGHT, RIGHT, 'hflip'],
  5: [RIGHT, 'hflip'],
  6: [RIGHT],
  7: [LEFT, 'hflip'],
  8: [LEFT],
};

/**
 * `pixelsUpright` drops only the camera's part. The user's turns still apply: -1 becomes a single
 * turn to the left.
 */
function orientationFilters({ sourceOrientation, pixelsUpright }: Source, turns: number): string[] {
  const upright = pixelsUpright ? [] : (TO_UPRIGHT[sourceOrientation] ?? []);
  return [...upright, ...(QUARTER_TURNS[normalizeQuarterTurns(turns)] ?? [])];
}

/**
 * The commas are escaped because a bare one would end the filter within ffmpeg's chain.
 */
const clipped = (expression: string) => `clip(${expression}\\,0\\,255)`;
/**
 * The plus is needed since the number is appended to an expression: 22 has to follow "128" as
 * "+22".
 */
const signed = (value: number) => (value < 0 ? `${value}` : `+${value}`);

/** From -1 to 1, gentler near the middle. */
function toneSlider(value: number): number {
  // A slider at 50 gives 0.5 * 0.825 = 0.4125, one at 100 gives 1.
  const share = clamp(value / 100, -1, 1);
  return share * (0.65 + 0.35 * Math.abs(share));
}

/**
 * Weights for the tone sliders: `DARK` is 1 at black and 0 at white, `BRIGHT` the reverse. Both
 * are about a quarter in the middle.
 */
const DARK = '((255-val)/255)*((255-val)/255)';
const BRIGHT = '(val/255)*(val/255)';

/**
 * Contrast pivots on 128, so it leaves middle grey alone. The offset moves all levels alike, and
 * the four terms act mainly at one end. With shadows at 50, 0.4125 * 18 rounds to 7, which adds
 * "+7" times the dark weight.
 */
function lumaExpression(values: EditParams): string {
  const [whites, blacks] = [toneSlider(values.whites), toneSlider(values.blacks)];
  const contrast = clamp(1 + toneSlider(values.contrast) * 0.65 + whites * 0.08 - blacks * 0.08, 0.12, 2.4);
  // Exposure 10 would give 220 and is held at 170.
  const offset = Math.round(clamp(values.exposure * 22 + values.brightness * 1.35, -170, 170));
  const term = (amount: number, mask: string) =>
    Math.round(amount) === 0 ? '' : `${signed(Math.round(amount))}*${mask}`;
  return [
    `(val-128)*${contrast.toFixed(4)}+128${signed(offset)}`,
    term(clamp(toneSlider(values.shadows) * 18, -14, 16), DARK),
    term(clamp(blacks * 13, -13, 10), DARK),
    term(clamp(toneSlider(values.highlights) * 18, -22, 14), BRIGHT),
    term(clamp(whites * 13, -10, 13), BRIGHT),
  ].join('');
}

function whiteBalanceFilter({ temperature, tint }: EditParams): string {
  const gain = (value: number, min: number, max: number) =>
    clipped(`val*${clamp(value, min, max).toFixed(4)}`);
  const red = gain(1 + (temperature / 100) * 0.16 + (tint / 100) * 0.06, 0.65, 1.35);
  // Tint lowers green by its size, whatever its sign. Temperature leaves green alone and moves red
  // and blue in opposite directions.
  const green = gain(1 - (Math.abs(tint) / 100) * 0.05, 0.78, 1.15);
  const blue = gain(1 - (temperature / 100) * 0.16 + (tint / 100) * 0.03, 0.65, 1.35);
  return `lutrgb=r=${red}:g=${green}:b=${blue}`;
}

function framingFilters({ rotation, cropSize }: EditParams): string[] {
  const share = (cropSize / 100).toFixed(6);
  // A positive angle turns counter-clockwise in an edit, and clockwise in ffmpeg.
  const radians = ((-rotation * Math.PI) / 180).toFixed(6);
  // `rotate` keeps the frame's size and fills the bared corners with black. The centred crop comes
  // afterwards, so it can cut them off.
  return [
    ...(Math.abs(rotation) > 0.001 ? [`rotate=${radians}:c=black`] : []),
    ...(cropSize < 99.999 ? [`crop=w=iw*${share}:h=ih*${share}:x=(iw-ow)/2:y=(ih-oh)/2`] : []),
  ];
}
