import cameraMatch from './cameraMatch.glsl?raw';
import colorSpaces from './colorSpaces.glsl?raw';
import detail from './detail.glsl?raw';
import lensCorrection from './lensCorrection.glsl?raw';
import main from './main.glsl?raw';
import output from './output.glsl?raw';
import saturation from './saturation.glsl?raw';
import sourceTexture from './sourceTexture.glsl?raw';
import tone from './tone.glsl?raw';
import toneCurve from './toneCurve.glsl?raw';
import vertex from './vertex.glsl?raw';
import whiteBalance from './whiteBalance.glsl?raw';

const HEADER = '#version 300 es\nprecision highp float;\n';

/** Each may call functions of those before it. None uses `in` or `out` parameters, which `glsl300to100` would spoil. */
const FRAGMENT_FILES = [
  colorSpaces,
  sourceTexture,
  lensCorrection,
  cameraMatch,
  detail,
  whiteBalance,
  tone,
  toneCurve,
  saturation,
  output,
  main,
];

/**
 * What a program can be built without; the shader knows each as a constant `WITH_…`. Uniforms switch a stage off as
 * well, but without a GPU both sides of every branch are computed, so there only what is left out costs nothing.
 */
export const SHADER_FEATURES = [
  'IMAGE',
  'RAW16',
  'TILES',
  'SMOOTHING',
  'HLG',
  'LINEAR_INPUT',
  'LENS',
  'CAMERA_MATCH',
  'DETAIL',
  'TONE',
  'COLOR',
  'TONE_CURVE',
  'ADJUSTMENTS',
] as const;

export type ShaderFeature = (typeof SHADER_FEATURES)[number];

export const VERT_SRC = HEADER + vertex;

export function fragmentShaderWith(features: readonly ShaderFeature[]): string {
  const switches = SHADER_FEATURES.map((name) => `const bool WITH_${name} = ${features.includes(name)};`);
  return HEADER + [...switches, ...FRAGMENT_FILES].join('\n');
}
