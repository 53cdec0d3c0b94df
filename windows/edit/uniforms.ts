/** From an edit to the shader's inputs. Every drawing of an edit goes through here, which is why all look alike. */
import { clamp, identity, mapKeys, mapValues } from 'es-toolkit';
import { buildBrushSampleMatrix } from '../../common/edit/brushGeometry.ts';
import { normalizeRawCameraMatch, rawCameraMatchIsIdentity } from '../../common/edit/cameraMatch.ts';
import {
  type EditParams,
  normalizeEditParams,
  paramsInRange,
  type SliderKey,
} from '../../common/edit/editParams.ts';
import { buildPerspectiveMatrix } from '../../common/edit/geometry.ts';
import {
  applyLensfunAutoTrimToCropRect,
  computeLensfunAutoTrimRect,
} from '../../common/edit/lens/autoTrim.ts';
import {
  type LensCorrectionProfile,
  lensCorrectionProfileMatchesSourceSize,
} from '../../common/edit/lens/profile.ts';
import { type Drawing, drawnCropOf } from './drawing.ts';
import type { SourceFacts } from './renderSource.ts';
import { SHADER_FEATURES, type ShaderFeature } from './shaders/shaderText.ts';

export const TEXTURE_UNITS = {
  image: 0,
  raw16: 2,
  lensMapA: 4,
  lensMapB: 5,
  toneCurve: 6,
  target: 8,
  image2: 9,
  image3: 10,
  image4: 11,
} as const;

export interface RenderTarget {
  /** What the target stores. `hlgFloat` gets HLG only from an HLG source, and sRGB from any other. */
  encoding: 'srgb8' | 'srgbFloat' | 'hlgFloat';
  /** Whether the source pixels under a drawn pixel are blended, or the nearest one is taken. */
  isSmoothed: boolean;
}

export function uniformsOf(drawing: Drawing, source: SourceFacts, target: RenderTarget) {
  const params = paramsInRange(normalizeEditParams(drawing.params));
  const lens = effectiveLensProfileOf(drawing, source);
  const isHlg = source.encoding === 'hlg16';
  return {
    uTex: TEXTURE_UNITS.image,
    uTex2: TEXTURE_UNITS.image2,
    uTex3: TEXTURE_UNITS.image3,
    uTex4: TEXTURE_UNITS.image4,
    uTex16: TEXTURE_UNITS.raw16,
    uLensfunMapA: TEXTURE_UNITS.lensMapA,
    uLensfunMapB: TEXTURE_UNITS.lensMapB,
    uToneCurveTex: TEXTURE_UNITS.toneCurve,

    uTexMode: Number(source.encoding !== 'srgb8'),
    uIsHlg: Number(isHlg),
    uRaw16LinearInput: Number(source.encoding === 'linear16'),
    uSourceSize: [source.width, source.height],
    uTexelSize: [1 / source.width, 1 / source.height],
    uHdrCanvas: Number(isHlg && target.encoding === 'hlgFloat'),
    uDither8: Number(target.encoding === 'srgb8'),
    uHighQualityPreview: Number(target.isSmoothed),

    uLensfunEnabled: Number(lens !== null),
    uLensfunMapGridSize: lens?.gridSize ?? 1,
    uToneCurveEnabled: Number(drawing.toneCurveEnabled && !isHlg),
    ...geometryUniforms({ ...drawing, params }, source, lens),
    ...cameraMatchUniforms(drawing, source),
    ...sliderUniforms(params),
  };
}

type EditUniforms = ReturnType<typeof uniformsOf>;

export function effectiveLensProfileOf(
  { lensfunProfile = null }: Drawing,
  { width, height }: SourceFacts,
): LensCorrectionProfile | null {
  return lensCorrectionProfileMatchesSourceSize(lensfunProfile, width, height) ? lensfunProfile : null;
}

function geometryUniforms(drawing: Drawing, source: SourceFacts, lens: LensCorrectionProfile | null) {
  const { params, baseRotation90, autoCropEnabled, showsLensBorder } = drawing;
  const { a, b, c, d } = buildBrushSampleMatrix({
    sourceW: source.width,
    sourceH: source.height,
    baseRotation90,
    effectiveBaseRotation90: baseRotation90,
    rotationDeg: params.rotation,
    autoCropEnabled,
  });
  const trim = computeLensfunAutoTrimRect(showsLensBorder ? null : lens);
  const { x, y, w, h } = applyLensfunAutoTrimToCropRect(drawnCropOf(drawing, source), trim);
  return {
    uPerspective: buildPerspectiveMatrix(params.transformH / 100, params.transformV / 100, autoCropEnabled),
    uCropRect: [x, y, w, h],
    // Column by column.
    uSampleMatrix: [a, c, b, d],
  };
}

function cameraMatchUniforms(drawing: Drawing, source: SourceFacts) {
  const { cameraMatch = source.cameraMatch } = drawing;
  const isMatchable = source.encoding === 'srgb16' || source.encoding === 'linear16';
  const match = isMatchable ? normalizeRawCameraMatch(cameraMatch) : null;
  return {
    uRawCameraMatchEnabled: Number(!rawCameraMatchIsIdentity(match)),
    uRawCameraMatchEv: match?.ev ?? 0,
    uRawCameraMatchGain: match ? [match.red, match.green, match.blue] : [1, 1, 1],
    uRawCameraMatchShadowEv: match?.shadowEv ?? 0,
    uRawCameraMatchHighlightEv: match?.highlightEv ?? 0,
    uRawCameraMatchContrast: match?.contrast ?? 0,
    uRawCameraMatchSaturation: match?.saturation ?? 1,
  };
}

const percent = (value: number) => value / 100;

/** The sliders that the shader reads. All other sliders change only the picture's geometry. */
type DrawnSliderKey = Exclude<SliderKey, 'rotation' | 'cropSize' | 'transformH' | 'transformV'>;

interface SliderInput {
  uniform: `u${string}`;
  /** The part of the shader that reads the uniform. It is left out while all its sliders are at rest. */
  stage: 'TONE' | 'COLOR' | 'DETAIL' | 'ADJUSTMENTS';
  /** From the slider's value to the uniform's. */
  scale: (value: number) => number;
}

const SLIDERS = {
  exposure: { uniform: 'uExposure', stage: 'ADJUSTMENTS', scale: identity<number> },
  brightness: { uniform: 'uBrightness', stage: 'TONE', scale: percent },
  periphery: { uniform: 'uPeriphery', stage: 'TONE', scale: percent },
  contrast: { uniform: 'uContrast', stage: 'TONE', scale: percent },
  highlights: { uniform: 'uHighlights', stage: 'TONE', scale: percent },
  shadows: { uniform: 'uShadows', stage: 'TONE', scale: percent },
  whites: { uniform: 'uWhites', stage: 'TONE', scale: percent },
  blacks: { uniform: 'uBlacks', stage: 'TONE', scale: percent },
  colorTone: { uniform: 'uColorTone', stage: 'COLOR', scale: percent },
  vibrance: { uniform: 'uVibrance', stage: 'COLOR', scale: percent },
  saturation: { uniform: 'uSaturation', stage: 'COLOR', scale: percent },
  temperature: { uniform: 'uTemperature', stage: 'COLOR', scale: percent },
  tint: { uniform: 'uTint', stage: 'COLOR', scale: percent },
  sharpness: { uniform: 'uSharpness', stage: 'DETAIL', scale: percent },
  texture: { uniform: 'uTexture', stage: 'DETAIL', scale: percent },
  clarity: { uniform: 'uClarity', stage: 'DETAIL', scale: percent },
  dehaze: { uniform: 'uDehaze', stage: 'DETAIL', scale: mapDehazeUniformValue },
  luminanceNR: { uniform: 'uNoiseReduction', stage: 'DETAIL', scale: percent },
  colorNR: { uniform: 'uColorNoiseReduction', stage: 'DETAIL', scale: percent },
} as const satisfies Record<DrawnSliderKey, SliderInput>;

function sliderUniforms(params: EditParams) {
  const values = mapValues(SLIDERS, ({ scale }, key) => scale(params[key]));
  return mapKeys(values, (_, key) => SLIDERS[key].uniform);
}

/** From the slider's -100 to 100 to a strength of about -0.23 to 0.41, which rises steeply at first. */
export function mapDehazeUniformValue(dehaze: number): number {
  if (!Number.isFinite(dehaze) || dehaze === 0) return 0;
  const share = clamp(dehaze / 100, -1, 1);
  return share > 0 ? 1.1 * (0.25 * share) ** 0.72 : -((0.2 * -share) ** 0.9);
}

/** What a program must contain to draw with these values. */
export function featuresOf(values: EditUniforms, isTiled: boolean): ShaderFeature[] {
  const isOn = (name: keyof EditUniforms) => values[name] !== 0;
  const moved = Object.values(SLIDERS).filter(({ uniform }) => isOn(uniform));
  const isMoved = (stage: SliderInput['stage']) => moved.some((slider) => slider.stage === stage);
  const stages = {
    LENS: isOn('uLensfunEnabled'),
    CAMERA_MATCH: isOn('uRawCameraMatchEnabled'),
    DETAIL: isMoved('DETAIL'),
    TONE: isMoved('TONE'),
    COLOR: isMoved('COLOR'),
    TONE_CURVE: isOn('uToneCurveEnabled'),
  };
  const needs: Record<ShaderFeature, boolean> = {
    ...stages,
    IMAGE: !isOn('uTexMode'),
    RAW16: isOn('uTexMode'),
    TILES: isTiled,
    SMOOTHING: isOn('uHighQualityPreview'),
    HLG: isOn('uIsHlg'),
    LINEAR_INPUT: isOn('uRaw16LinearInput'),
    ADJUSTMENTS: isMoved('ADJUSTMENTS') || Object.values(stages).includes(true),
  };
  return SHADER_FEATURES.filter((name) => needs[name]);
}
