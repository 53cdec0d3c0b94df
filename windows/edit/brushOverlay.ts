/** What the layers of the healing brush need in order to lie exactly over the drawn picture. */
import type { Size } from '../../common/base/size.ts';
import type { BrushCoordinateOptions } from '../../common/edit/brushGeometry.ts';
import { paramsInRange } from '../../common/edit/editParams.ts';
import {
  applyLensfunAutoTrimToCropRect,
  computeLensfunAutoTrimRect,
} from '../../common/edit/lens/autoTrim.ts';
import { type Drawing, drawnCropOf } from './drawing.ts';
import { factsOf, type RenderSource } from './renderSource.ts';
import brushMask from './shaders/brushMask.glsl?raw';
import lensCorrection from './shaders/lensCorrection.glsl?raw';
import { effectiveLensProfileOf } from './uniforms.ts';

/**
 * Goes with `VERT_SRC`. It needs the lens stage only to find places in the source, so reading the source is left empty.
 */
export const BRUSH_MASK_FRAG_SRC = [
  '#version 300 es',
  'precision highp float;',
  'const bool WITH_LENS = true;',
  'vec4 sampleBaseSource(vec2 position) { return vec4(0.0); }',
  lensCorrection,
  brushMask,
].join('\n');

/** `display` is the size of the canvas on which the whole edited picture is shown. */
export function brushCoordinateOptionsOf(
  drawing: Drawing,
  source: RenderSource,
  display: Size,
): BrushCoordinateOptions {
  const facts = factsOf(source);
  const lensfunProfile = effectiveLensProfileOf(drawing, facts);
  const trim = computeLensfunAutoTrimRect(drawing.showsLensBorder ? null : lensfunProfile);
  const { rotation, transformH, transformV } = paramsInRange(drawing.params);
  return {
    sourceW: facts.width,
    sourceH: facts.height,
    displayW: display.width,
    displayH: display.height,
    cropRect: applyLensfunAutoTrimToCropRect(drawnCropOf(drawing, facts), trim),
    baseRotation90: drawing.baseRotation90,
    effectiveBaseRotation90: drawing.baseRotation90,
    rotationDeg: rotation,
    autoCropEnabled: drawing.autoCropEnabled,
    transformH,
    transformV,
    lensfunProfile,
  };
}
