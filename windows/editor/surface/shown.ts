/** What the surface shows of the edit at this moment, and how large. */
import { isEqual, omit, pick } from 'es-toolkit';
import { createMemoizer } from '../../../common/base/memoize.ts';
import type { Size } from '../../../common/base/size.ts';
import { DEFAULT_PARAMS, GEOMETRY_SLIDER_KEYS } from '../../../common/edit/editParams.ts';
import { resolveEffectivePreviewGeometry } from '../../../common/edit/previewGeometry.ts';
import { type Drawing, drawingOfPicture, getSourceSize, isRaw16, outputSizeOf } from '../../edit/index.ts';
import type { EditorState } from '../session/editorStore.ts';
import { isDevelopedAsHlg } from '../session/selectors.ts';

/**
 * Holds one drawing for each state object, so all who ask about the same state share one result,
 * and the entry can go when its state does. This relies on changes making a new state object: one
 * altered in place would keep its old drawing.
 */
const drawings = new WeakMap<EditorState, Drawing>();

/** Null without a picture. */
export function liveDrawingOf(state: EditorState): Drawing | null {
  const { picture, edit, previewingOriginal } = state;
  if (!picture) return null;
  const known = drawings.get(state);
  if (known) return known;

  // The order counts, since later entries replace earlier ones: first the drawing of the edit,
  // then the geometry for preview, then what holding back the edit takes away. 'tone' puts the
  // defaults in place of all but the geometry sliders, so the framing stays; 'full' resets these
  // too, with the base rotation.
  const drawing: Drawing = {
    ...drawingOfPicture(picture, edit, state.rawSettings),
    ...resolveEffectivePreviewGeometry({
      cropRect: edit.cropRect,
      lensProfile: state.lens?.effectiveCorrectionProfile ?? null,
      isEmbeddedPreview: !isRaw16(picture.source),
      cropEnabled: state.cropEnabled,
      focus: state.focusedSlider,
      isFullReset: previewingOriginal === 'full',
    }),
    toneCurveEnabled: edit.toneCurveEnabled && !previewingOriginal && !isDevelopedAsHlg(state),
    ...(previewingOriginal === 'tone' && {
      params: { ...DEFAULT_PARAMS, ...pick(edit.params, GEOMETRY_SLIDER_KEYS) },
    }),
    ...(previewingOriginal === 'full' && {
      params: DEFAULT_PARAMS,
      baseRotation90: 0,
    }),
  };
  drawings.set(state, drawing);
  return drawing;
}

/** For `watchEditor`: one of these changes exactly when the picture would look different. */
export function shownInputsOf(state: EditorState): unknown[] {
  const drawing = liveDrawingOf(state);
  if (!drawing) return [];
  // Objects are spread into their values, so a new object with equal numbers doesn't count as a
  // change. While the tone curve is off, its entry is `false`, and moving its points changes
  // nothing here.
  return [
    state.picture,
    state.gpu,
    ...Object.values(omit(drawing.params, ['cropSize', 'fixedKelvin'])),
    ...Object.values(drawing.cropRect),
    ...Object.values(drawing.cameraMatch ?? {}),
    drawing.baseRotation90,
    drawing.autoCropEnabled,
    drawing.toneCurveEnabled && drawing.toneCurveChannels,
    drawing.lensfunProfile,
    drawing.showsLensBorder,
  ];
}

const NO_SIZE: Size = { width: 0, height: 0 };
/**
 * Components select sizes straight from the store, which compares results by identity. Without
 * this, each call would give a new object and look like a change.
 */
const sizes = createMemoizer<Size>(isEqual);
const sizeOf = (width: number, height: number) => sizes([width, height], () => ({ width, height }));

/** The pixels of the source that are shown: as many as an export would have. */
export function shownSizeOf(state: EditorState): Size {
  const drawing = liveDrawingOf(state);
  if (!drawing || !state.picture) return NO_SIZE;
  const { width, height } = outputSizeOf(drawing, getSourceSize(state.picture.source));
  return sizeOf(width, height);
}

/** The picture's size on screen at zoom 1, in layout pixels. */
export function fitSizeOf(state: EditorState): Size {
  const { width, height } = shownSizeOf(state);
  // A picture of 6000 × 4000 in an area of 1200 × 900 gets the smaller of 0.2 and 0.225, so 1200 ×
  // 800. Without a picture this divides by zero, and the test of `width` below discards the
  // result.
  const scale = Math.min(state.areaSize.width / width, state.areaSize.height / height);
  return width > 0 && scale > 0 ? sizeOf(width * scale, height * scale) : NO_SIZE;
}
