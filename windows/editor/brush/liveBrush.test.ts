/*
 * Drives the brush through its actions and gestures over the real stores, with the inpainting
 * call, the live surface and the alert mocked. Each test begins with an armed brush on a loaded
 * picture of 600 by 400. What was painted is read from the edit, and what was repaired from the
 * last call of setLiveRepairs. Repairs arrive asynchronously, so they are polled, while changes of
 * the edit can be checked at once.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { BrushRepairInpaintRequest } from '../../../common/edit/brushRepair.ts';
import type { CropRect } from '../../../common/edit/crop.ts';
import { DEFAULT_EDIT } from '../../../common/edit/edit.ts';
import type { StillPicture } from '../../edit/index.ts';
import { flushUnstoredPaint, handleUndo, recordRestingChanges } from '../session/commit.ts';
import { NO_STILL, useEditor } from '../session/editorStore.ts';
import { historyFrom } from '../session/history.ts';
import { setSectionOpen } from '../session/sections.ts';
import { canUndo } from '../session/selectors.ts';
import { showEditorAlert } from '../session/showEditorAlert.ts';
import { setLiveRepairs } from '../surface/liveSurface.ts';
import { addBrushRegion, exitBrush, selectBrushRegion, toggleBrush } from './brushActions.ts';
import { currentBrushRepair, referenceOf, useBrush } from './brushStore.ts';
import { beginReferenceDrag, beginStroke, continueGesture, endGesture } from './gestures.ts';
import { startBrush } from './liveBrush.ts';

// Runs before the imports are evaluated, so that modules find these globals even while they load.
vi.hoisted(() => {
  vi.stubGlobal('localStorage', { getItem: () => null, setItem() {} });
  // Never calls back, so no frame runs in these tests.
  vi.stubGlobal('requestAnimationFrame', () => 0);
});
vi.mock('../surface/liveSurface.ts', () => ({ setLiveRepairs: vi.fn() }));
vi.mock('../session/showEditorAlert.ts', () => ({ showEditorAlert: vi.fn() }));

const SIZE = { width: 600, height: 400 };
/**
 * Answers with the mask as the repaired pixels. The tests look at where a repair lies, not at what
 * it shows.
 */
const inpaint = vi.fn(async ({ maskRgba }: BrushRepairInpaintRequest) => ({ rgba: maskRgba }));
let stop: () => void;

function show({ width, height } = SIZE, isHLG = false, cameraCrop: CropRect | null = null) {
  const pixelData = new Uint8Array(width * height * 6);
  const source = { kind: 'nikon-raw16', width, height, pixelData, isHLG } as const;
  const picture: StillPicture = { engine: 'heif-native', source, cameraCrop };
  useEditor.setState({ picture, loadedPicture: picture });
}

// The stores outlive a test, so the picture, history, edit and focus are set anew. The brush
// starts before the picture is shown, so that it sees the picture arrive, and is armed last,
// because canUseBrush judges the picture.
beforeEach(() => {
  vi.clearAllMocks();
  vi.stubGlobal('window', { vexaAPI: { brushRepairInpaint: inpaint, brushRepairWarmup: async () => {} } });
  const still = { path: '/a.heic', sourcePath: '/a.heic', signal: new AbortController().signal };
  const history = historyFrom({ edit: DEFAULT_EDIT, cropEnabled: false, autoAlsoStraighten: false });
  const offers = { nikonSdk: false, appleRaw: false, nativeHeif: true };
  useEditor.setState({ ...NO_STILL, offers, still, status: 'loaded', history, focusedSlider: null });
  stop = startBrush();
  show();
  toggleBrush();
});
// Without this, the brush of one test would still react to the stores in the next.
afterEach(() => stop());

/**
 * A press and release on one spot, so the paint is centred on x.
 */
function dab(x: number, isErasing = false) {
  beginStroke({ x, y: 200 }, SIZE, isErasing);
  endGesture();
}
const regions = () => currentBrushRepair().regions;
const statuses = () =>
  regions().map(({ committed, maskPng }) => (committed ? 'committed' : maskPng ? 'draft' : 'empty'));
/**
 * The horizontal centres of the repaired rectangles, in source pixels; undefined until repairs
 * have been handed over once.
 */
const repairedPlaces = () =>
  vi.mocked(setLiveRepairs).mock.lastCall?.[0].map(({ rect }) => rect.x + rect.w / 2);

it('adds strokes to the draft, and begins another after that was committed', async () => {
  dab(100);
  dab(300);
  expect(statuses()).toEqual(['draft']);
  exitBrush();
  const [committed] = regions();
  toggleBrush();
  // Selecting a committed region doesn't open it for paint again, so the next dab has to begin a
  // draft.
  selectBrushRegion(committed?.id ?? '');
  dab(500);
  expect(statuses()).toEqual(['committed', 'draft']);
  // Compares by identity: the committed region was not even copied with equal content.
  expect(regions()[0]).toBe(committed);
  await expect.poll(repairedPlaces).toEqual([100, 300, 500]);
});

it.each([
  ['the key', toggleBrush],
  ['closing the section', () => setSectionOpen('brushRepair', false)],
  ['another slider', () => useEditor.setState({ focusedSlider: 'exposure' })],
])('ends by %s, and commits even the stroke under the pointer', (_what, leave) => {
  // There is no release before leaving, so leaving itself has to store the stroke.
  beginStroke({ x: 100, y: 200 }, SIZE, false);
  leave();
  expect(useEditor.getState().brushArmed).toBe(false);
  expect(currentBrushRepair()).toMatchObject({
    regions: [{ committed: true, maskPng: expect.stringMatching(/^iVBOR/) }],
    activeRegionId: null,
  });
});

it('adds one empty draft at most, and drops what has no paint', () => {
  addBrushRegion();
  addBrushRegion();
  // Erasing on an empty draft leaves the mask empty, so the draft still counts as having no paint.
  dab(100, true);
  expect(statuses()).toEqual(['empty']);
  exitBrush();
  expect(regions()).toEqual([]);
});

it('saves a stroke that is under way, which then goes on', async () => {
  beginStroke({ x: 100, y: 200 }, SIZE, false);
  // Stores the paint without ending the gesture, so the moves that follow still extend the same
  // stroke.
  flushUnstoredPaint();
  expect(statuses()).toEqual(['draft']);
  continueGesture({ x: 200, y: 200 }, false);
  endGesture();
  // A stroke from 100 to 200 gives one rectangle, whose centre is 150.
  await expect.poll(repairedPlaces).toEqual([150]);
});

it('takes back only the stroke under the pointer at an undo', () => {
  dab(100);
  const { history, edit } = useEditor.getState();
  beginStroke({ x: 300, y: 200 }, SIZE, false);
  handleUndo();
  // The undo has already dropped the stroke, so this release must store nothing.
  endGesture();
  expect(useEditor.getState()).toMatchObject({ history, edit });
  // The first undo used up no step of the history, so this one takes back the first dab.
  handleUndo();
  expect(regions()).toEqual([]);
});

it('makes one undo step of a slow stroke', () => {
  vi.useFakeTimers();
  const stopRecording = recordRestingChanges();
  beginStroke({ x: 100, y: 200 }, SIZE, false);
  // Lets time pass in mid-stroke, when a recorder of resting changes could take the pause for the
  // end of a change.
  vi.advanceTimersByTime(2000);
  endGesture();
  vi.advanceTimersByTime(2000);
  stopRecording();
  vi.useRealTimers();
  handleUndo();
  // One undo removes the whole stroke, and no further step is left behind it.
  expect([regions(), canUndo(useEditor.getState())]).toEqual([[], false]);
});

it('loses no paint when a picture of another size arrives in mid-stroke', async () => {
  const larger = { width: 900, height: 600 };
  beginStroke({ x: 100, y: 200 }, SIZE, false);
  show(larger);
  // The new picture ends the stroke, whose points are in pixels of the old size; its paint is kept
  // in the draft.
  expect(useBrush.getState().gesture).toBeNull();
  beginStroke({ x: 700, y: 300 }, larger, false);
  endGesture();
  expect(statuses()).toEqual(['draft']);
  // The first dab lay at 100 of 600, which is 150 of 900. The second was painted at the new size
  // and stays at 700.
  await expect.poll(repairedPlaces).toEqual([150, 700]);
});

it('repairs in the decode what was painted on the camera’s JPEG, from the same place', async () => {
  dab(100);
  beginReferenceDrag({ x: 300, y: 200 }, SIZE);
  continueGesture({ x: 360, y: 240 }, false);
  endGesture();
  const [painted] = regions();
  // The earlier picture covers the lower right quarter of this one, as the camera's crop says.
  show({ width: 1200, height: 800 }, false, { x: 0.5, y: 0.5, w: 0.5, h: 0.5 });
  // 100 of 600 is a sixth of the crop's width of 600, which begins at 600: 600 + 100 = 700.
  await expect.poll(repairedPlaces).toEqual([700]);
  // The drag began at 0.5 of the crop, so at 0.5 + 0.5 * 0.5 = 0.75 of the picture; its width of
  // 60 / 600 = 0.1 halves to 0.05.
  expect(referenceOf(painted ?? expect.unreachable())).toEqual({ x: 0.75, y: 0.75, w: 0.05, h: 0.05 });

  beginReferenceDrag({ x: 600, y: 400 }, { width: 1200, height: 800 });
  continueGesture({ x: 900, y: 600 }, false);
  endGesture();
  // The drag began at 0.5 of the picture, where the crop begins, hence 0. Its width of 0.25 is
  // half of the crop's.
  expect(regions()).toMatchObject([{ referenceRect: { x: 0, y: 0, w: 0.5, h: 0.5 } }]);

  beginStroke({ x: 800, y: 700 }, { width: 1200, height: 800 }, false);
  endGesture();
  // The place is the same as before, but this stroke has stored a mask of the whole picture, so
  // the fractions now refer to that.
  expect(regions()).toMatchObject([{ referenceRect: { x: 0.5, y: 0.5, w: 0.25, h: 0.25 } }]);
});

it('never paints over a mask that it cannot read, and repairs the others', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const broken = { id: 'broken', maskPng: 'AAAA', referenceRect: null, committed: false };
  useEditor.setState({
    edit: {
      ...DEFAULT_EDIT,
      brushRepair: { ...DEFAULT_EDIT.brushRepair, regions: [broken], activeRegionId: 'broken' },
    },
  });
  // The active draft can't be read, so the dab begins a draft of its own instead of replacing that
  // mask.
  dab(100);
  await expect.poll(repairedPlaces).toEqual([100]);
  expect(useBrush.getState().masks.get('AAAA')).toBe('unreadable');
  expect(regions()[0]).toBe(broken);
});

it('tells of a repair that has failed, and makes up for it with the next stroke', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // Only the first call fails. The next stroke has to bring back the repair at 100 along with its
  // own at 300.
  inpaint.mockRejectedValueOnce(new Error('The helper has ended'));
  dab(100);
  await vi.waitFor(() => expect(showEditorAlert).toHaveBeenCalledOnce());
  dab(300);
  await expect.poll(repairedPlaces).toEqual([100, 300]);
});

// The first drag is 100 pixels high but only 9 wide, so it is ignored. The second goes up and to
// the left, and still gives a positive width and height.
it.each([
  [{ x: 309, y: 300 }, null],
  [
    { x: 240, y: 100 },
    { x: 0.4, y: 0.25, w: 0.1, h: 0.25 },
  ],
])('a drag of the reference from the middle to %o gives %o', (to, referenceRect) => {
  dab(100);
  beginReferenceDrag({ x: 300, y: 200 }, SIZE);
  continueGesture(to, false);
  endGesture();
  expect(regions()).toMatchObject([{ referenceRect }]);
});

it('is put away by an HLG picture, and cannot be armed there', () => {
  // The brush was armed by the set-up, so the arrival of this picture has to disarm it.
  show(SIZE, true);
  expect(useEditor.getState().brushArmed).toBe(false);
  expect(toggleBrush()).toBe(false);
  addBrushRegion();
  expect(useEditor.getState().brushArmed).toBe(false);
});
