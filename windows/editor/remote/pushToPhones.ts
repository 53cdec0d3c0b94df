/** Shows the open still to the phones that have selected it. */
import { debounce } from 'es-toolkit';
import { combineDisposers } from '../../../common/base/combineDisposers.ts';
import { payloadOf } from '../../../common/edit/storedEdit.ts';
import { type EditorState, useEditor, watchEditor } from '../session/editorStore.ts';
import { followStoredEdit, untilStoredEditIsRead } from '../session/followLibrary.ts';
import { filePathOf, isLoaded, isReady, stillFactsOf } from '../session/selectors.ts';
import { getShownStill, onLiveRepairs } from '../surface/liveSurface.ts';
import { liveDrawingOf, shownInputsOf, shownSizeOf } from '../surface/shown.ts';

const VALUES_DELAY_MS = 220;
const PICTURE_LONG_SIDE = 1280;
const PICTURE_QUALITY = 0.9;

const pushValuesSoon = debounce(pushValues, VALUES_DELAY_MS);
/** Changes of one moment make one picture. */
const pushPictureSoon = debounce(pushPicture, 0);

/** Pushes what is shown now, and again after each change. Returns its end. */
export function pushToPhones(): () => void {
  return combineDisposers([
    pushValuesSoon.cancel,
    pushPictureSoon.cancel,
    watchEditor(
      (state) => [state.edit, canPush(state)],
      () => pushValuesSoon(),
    ),
    watchEditor(
      (state) => shownInputsOf(asOnPhone(state)),
      () => pushPictureSoon(),
    ),
    onLiveRepairs(pushPictureSoon),
  ]);
}

/** Pushes at once what phones have not been shown yet, before this editor turns to another still. */
export function pushNow(): void {
  pushValuesSoon.flush();
  pushPictureSoon.flush();
}

const canPush = (state: EditorState) => isLoaded(state) && isReady(state);

/** The picture for phones is drawn without the crop tool: a phone draws its own crop frame. */
const asOnPhone = (state: EditorState): EditorState => ({
  ...state,
  cropEnabled: false,
  focusedSlider: null,
});

async function pushValues(): Promise<void> {
  // Another editor may have stored newer values, of which this one has not heard yet. They are taken over first, or the
  // phones' sliders would move back for a moment.
  followStoredEdit(filePathOf(useEditor.getState()));
  await untilStoredEditIsRead();
  const state = useEditor.getState();
  if (!canPush(state)) return;
  const { paramsJson, cropJson } = payloadOf(state.edit, stillFactsOf(state));
  window.vexaAPI.remoteWebPushEditParams(filePathOf(state), paramsJson, cropJson);
}

function pushPicture(): void {
  const state = asOnPhone(useEditor.getState());
  const drawing = liveDrawingOf(state);
  const renderer = getShownStill().live?.renderer;
  if (!canPush(state) || !drawing || !renderer) return;

  const { width, height } = shownSizeOf(state);
  const scale = Math.min(1, PICTURE_LONG_SIDE / Math.max(width, height));
  const size = { width: Math.ceil(width * scale), height: Math.ceil(height * scale) };
  const jpeg = jpegBase64Of(renderer.readPixels(drawing, size));
  window.vexaAPI.remoteWebPushPreview(filePathOf(state), jpeg, JSON.stringify(state.edit.params));
}

/** This encoder blocks the page. The others wait for idle time, which a hidden page gets late. */
function jpegBase64Of(pixels: ImageData): string {
  const canvas = Object.assign(document.createElement('canvas'), {
    width: pixels.width,
    height: pixels.height,
  });
  canvas.getContext('2d', { willReadFrequently: true })?.putImageData(pixels, 0, 0);
  return canvas.toDataURL('image/jpeg', PICTURE_QUALITY).replace('data:image/jpeg;base64,', '');
}
