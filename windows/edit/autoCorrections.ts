/** Measures the still that the editor shows, for Auto, Level and Upright. `common/edit/auto/` makes an edit of it. */
import type { UprightDetectRequest } from '../../bridge/contract/autoCorrections.ts';
import { correctionOf, type GeometryAuto } from '../../common/edit/auto/autoGeometry.ts';
import { paramsForAutoTone } from '../../common/edit/auto/autoTone.ts';
import {
  AUTO_TONE_ANALYSIS_SIZE,
  measureTone,
  type ToneStatistics,
} from '../../common/edit/auto/measureTone.ts';
import { ZERO_GEOMETRY_AUTO_VALUES } from '../../common/edit/geometry.ts';
import { HORIZON_SIZE, horizonAngleOf } from '../../common/edit/horizon.ts';
import { readImage } from '../platform/index.ts';
import { imageToRGBA } from './analysis.ts';
import { type Drawing, outputSizeOf } from './drawing.ts';
import type { EditRenderer } from './editRenderer.ts';
import { getSourceSize, isRaw16, type RenderImage, type RenderSource } from './renderSource.ts';

/** The longer side of the copy in which lines are sought. */
const DETECT_SIZE = 512;

export interface ShownStill {
  /** The embedded preview or the still itself, once loaded, and the turns that make it stand as the edit is shown. */
  preview: { image: RenderImage; quarterTurns: number } | null;
  /** What the editor draws now. */
  live: { renderer: EditRenderer; source: RenderSource; drawing: Drawing } | null;
}

/** The tones before the sliders: of the decode, or of the preview without one. Null when nothing can be read. */
export function measureStillTone(
  { preview, live }: ShownStill,
  ignoresCurve: boolean,
): ToneStatistics | null {
  const size = { width: AUTO_TONE_ANALYSIS_SIZE, height: AUTO_TONE_ANALYSIS_SIZE };
  try {
    if (preview && !(live && isRaw16(live.source))) return measureTone(readImage(preview.image, size));
    if (!live) return null;
    const { renderer, drawing } = live;
    const toneCurveEnabled = drawing.toneCurveEnabled && !ignoresCurve;
    const untouched = { ...drawing, params: paramsForAutoTone(drawing.params), toneCurveEnabled };
    return measureTone(renderer.readPixels(untouched, size).data);
  } catch (error) {
    console.warn('[EditMode] Could not measure the tones of the picture:', error);
    return null;
  }
}

/** Null without a picture. Throws when the renderer fails. */
export function detectLevel(still: ShownStill): GeometryAuto | null {
  const copy = uncorrectedCopyOf(still, HORIZON_SIZE);
  if (!copy) return null;
  const { rgba, width, height } = copy.pixels;
  return {
    mode: 'tilt',
    values: { ...ZERO_GEOMETRY_AUTO_VALUES, rotation: horizonAngleOf(rgba, width, height) },
  };
}

/** Null without a picture. Rejects when the detection fails. */
export async function detectUpright(still: ShownStill): Promise<GeometryAuto | null> {
  const copy = uncorrectedCopyOf(still, DETECT_SIZE);
  if (!copy) return null;
  const detected = await window.vexaAPI.uprightDetectUpright(copy.pixels);
  return { mode: 'all', values: correctionOf(detected, copy.quarterTurns) };
}

/** A small copy without the corrections that are set. A levelled picture would measure as level, and lose its angle. */
function uncorrectedCopyOf(
  { preview, live }: ShownStill,
  maxSize: number,
): { pixels: UprightDetectRequest; quarterTurns: number } | null {
  const pixels = preview && imageToRGBA(preview.image, maxSize);
  if (pixels) return { pixels, quarterTurns: preview.quarterTurns };
  if (!live) return null;

  const drawing = { ...live.drawing, params: { ...live.drawing.params, ...ZERO_GEOMETRY_AUTO_VALUES } };
  const size = outputSizeOf(drawing, getSourceSize(live.source), { maxSize });
  const rgba = new Uint8Array(live.renderer.readPixels(drawing, size).data.buffer);
  return { pixels: { rgba, ...size }, quarterTurns: 0 };
}
