import { expect, it } from 'vitest';
import { applyClipboardToFiles } from '../../edit/index.ts';
import { useFileStore } from '../../state/index.ts';
import { setAutoToneEnabled } from '../auto/autoTone.ts';
import { applyEditClipboardToTargets } from '../clipboard/clipboardActions.ts';
import { commit, commitParams, handleUndo } from './commit.ts';
import { useEditor } from './editorStore.ts';
import { pictureProblemOf } from './problems.ts';
import { canUndo } from './selectors.ts';
import { exampleEditor } from './testing/exampleEditor.ts';

const state = useEditor.getState;
const TINT = { params: { tint: 7 }, cropJson: null, keys: ['tint'], cropMode: 'merge' } as const;

/** The upper left quarter. */
const CROP = { cropPreset: 'free', cropRect: { x: 0, y: 0, w: 0.5, h: 0.5 } };
const TURN = { baseRotationDelta90: 1 };
const TURNED_RECT = { x: 0.5, y: 0, w: 0.5, h: 0.5 };

function editedStill(name = 'a.jpg') {
  const editor = exampleEditor([name, 'b.nef']);
  const filePath = editor.pathOf(name);
  editor.store(name, { exposure: 1 });
  /** Null removes the edit. */
  const storeElsewhere = (params: object | null) => {
    if (params) editor.store(name, params);
    else editor.rows.delete(filePath);
    editor.push('onEditParamsUpdated', { filePath, deleted: !params });
    return editor.wait();
  };
  return { editor, filePath, storeElsewhere };
}

it.each([
  ['loaded', 5000],
  ['still loading', 5],
])('builds on what another window stores when it has %s', async (_case, waitMs) => {
  const { editor, storeElsewhere } = editedStill();
  await editor.open('a.jpg', waitMs);
  await storeElsewhere({ exposure: 2 });
  commitParams({ contrast: 5 });
  await editor.close();
  expect(editor.stored('a.jpg')).toMatchObject({ exposure: 2, contrast: 5 });
});

it('takes a removal from elsewhere as one undo step, and a mere reminder as none', async () => {
  const { editor, storeElsewhere } = editedStill('a.arw');
  editor.machine.report = { ...editor.machine.report, cameraCrop: { x: 0, y: 0.1, w: 1, h: 0.8 } };
  await editor.open('a.arw');
  await storeElsewhere({ exposure: 1 });
  expect(canUndo(state())).toBe(false);
  await storeElsewhere(null);
  expect(state().edit).toMatchObject({ params: { exposure: 0 }, cropRect: { h: 0.8 } });
  expect(editor.writeCount()).toBe(0);
  handleUndo();
  await editor.close();
  expect(editor.stored('a.arw').exposure).toBe(1);
});

it('keeps unsaved changes, and what another window stores beside them', async () => {
  const { editor, storeElsewhere } = editedStill();
  const cropRect = { x: 0.25, y: 0, w: 0.5, h: 1 };
  await editor.open('a.jpg');
  commit((edit) => ({ ...edit, cropRect, params: { ...edit.params, exposure: 3 } }));
  await storeElsewhere({ exposure: 2, contrast: 4, rotation: 9 });
  await editor.close();
  expect(editor.stored('a.jpg')).toMatchObject({ exposure: 3, contrast: 4, rotation: 0, cropRect });
});

it.each([
  ['a crop here and a quarter turn elsewhere', CROP, TURN],
  ['a quarter turn here and a crop elsewhere', TURN, CROP],
  ['a crop and the same quarter turn on both sides', TURN, { ...CROP, ...TURN, cropRect: TURNED_RECT }],
])('keeps %s', async (_case, here, elsewhere) => {
  const { editor, filePath } = editedStill();
  await editor.open('a.jpg');
  commit(here);
  editor.store('a.jpg', { exposure: 1 }, elsewhere);
  editor.push('onEditParamsUpdated', { filePath, deleted: false });
  await editor.wait();
  expect(state().edit).toMatchObject({ ...TURN, cropRect: TURNED_RECT });
});

it('keeps a slider that was moved beside an auto tone when that is switched off', async () => {
  const { editor, filePath } = editedStill();
  await editor.open('a.jpg');
  commitParams({ shadows: 5 });
  const manualBase = {
    exposure: 1,
    highlights: 0,
    shadows: 0,
    whites: 0,
    blacks: 0,
    contrast: 0,
    vibrance: 0,
  };
  const contribution = { ...manualBase, shadows: 20 };
  editor.store('a.jpg', { exposure: 2, shadows: 20 }, { autoTone: { version: 2, manualBase, contribution } });
  editor.push('onEditParamsUpdated', { filePath, deleted: false });
  await editor.wait();
  setAutoToneEnabled(false);
  expect(state().edit.params).toMatchObject({ exposure: 1, shadows: 5 });
});

it.each([
  ['a long paste from the grid', (path: string) => applyClipboardToFiles({ clip: TINT, filePaths: [path] })],
  ['a paste in the editor', (path: string) => applyEditClipboardToTargets(TINT, [path])],
])('keeps %s that meets the still while it loads', async (_case, paste) => {
  const { editor, filePath } = editedStill();
  await editor.open('a.jpg', 0);
  await Promise.all([paste(filePath), editor.wait()]);
  commitParams({ contrast: 5 });
  await editor.close();
  expect(editor.stored('a.jpg')).toMatchObject({ exposure: 1, tint: 7, contrast: 5 });
});

it('saves when the user turns to another window, unless nothing has changed', async () => {
  const { editor } = editedStill();
  await editor.open('a.jpg');
  window.dispatchEvent(new Event('blur'));
  expect(editor.writeCount()).toBe(0);
  commitParams({ exposure: 3 });
  window.dispatchEvent(new Event('blur'));
  await editor.wait();
  expect([editor.stored('a.jpg').exposure, editor.writeCount()]).toEqual([3, 1]);
});

it.each([
  ['removed', 600, null],
  ['replaced', 100, { exposure: 4 }],
])(
  'stores no pictures of an edit that was %s after %d ms, while they waited',
  async (_case, waitMs, others) => {
    const { editor, storeElsewhere } = editedStill();
    await editor.open('a.jpg');
    commitParams({ exposure: 3 });
    await editor.open('b.nef', waitMs);
    await storeElsewhere(others);
    expect([editor.sent('exportSaveEditedPreview'), editor.sent('exportSaveEditedThumb')]).toEqual([[], []]);
  },
);

it('loads a still whose folder was away for a moment', async () => {
  const editor = exampleEditor(['a.jpg']);
  editor.machine.isAway = true;
  await editor.open('a.jpg', 10_000);
  expect(state()).toMatchObject({ picture: null, hasPreviewFailed: true });
  editor.machine.isAway = false;
  await editor.wait();
  expect(state()).toMatchObject({ picture: { engine: 'jpg' }, hasPreviewFailed: false });
});

it('develops a still again when its disk is back', async () => {
  const editor = exampleEditor(['a.nef']);
  editor.machine.decodeErrors = { libraw: 'ENOENT' };
  await editor.open('a.nef');
  commitParams({ exposure: 3 });
  editor.machine.decodeErrors = {};
  useFileStore.getState().setFilesOnlineByFolder(editor.pathOf(''));
  await editor.wait();
  expect(state()).toMatchObject({ picture: { engine: 'libraw' }, edit: { params: { exposure: 3 } } });
  expect(pictureProblemOf(state())).toBeNull();
});
