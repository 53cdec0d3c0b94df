import { isEqual, range } from 'es-toolkit';
import { expect, it } from 'vitest';
import { dialogQueue } from '../../dialogs/index.ts';
import { answerBeforeClose, useFileStore } from '../../state/index.ts';
import { applyResetAllEdits } from './actions.ts';
import { commit, commitParams, handleRedo, handleUndo, setUnstoredPaint } from './commit.ts';
import { useEditor } from './editorStore.ts';
import { navigateStill } from './navigation.ts';
import { restartEditSessionWithMode } from './opening.ts';
import { pictureProblemOf } from './problems.ts';
import { persistCurrentEditStateForExport, saveCurrentEdits } from './saving.ts';
import { canRedo, canUndo, engineOf, filePathOf } from './selectors.ts';
import { exampleEditor } from './testing/exampleEditor.ts';

type Editor = ReturnType<typeof exampleEditor>;

const state = useEditor.getState;
const exposure = () => state().edit.params.exposure;

it('walks through edited stills without a write, and decodes only what it shows', async () => {
  const names = range(10, 60).map((number) => `${number}.nef`);
  const editor = exampleEditor(names);
  for (const name of names) editor.store(name, { exposure: 1 });
  await editor.open('10.nef');
  for (const _step of range(49)) {
    navigateStill(1);
    await editor.wait(1500);
  }
  await editor.close();
  expect(editor.writeCount()).toBe(0);
  expect(editor.sent('editmodeRaw16Generic')).toHaveLength(50);
  expect(editor.renderJpeg).not.toHaveBeenCalled();
});

it.each([
  ['neither picture, as after a paste', 'forgetPreview'],
  ['only the preview, as when the viewer has drawn that', 'forgetThumbnail'],
] as const)('makes the pictures of an edit that has %s, without writing it', async (_what, forget) => {
  const editor = exampleEditor(['a.jpg']);
  editor.store('a.jpg', { exposure: 1 });
  editor[forget]('a.jpg');
  await editor.open('a.jpg');
  await editor.close();
  for (const save of ['exportSaveEditedPreview', 'exportSaveEditedThumb'])
    expect(editor.sent(save)).toHaveLength(1);
  expect(editor.writeCount()).toBe(0);
});

it('draws two quick saves once, from the second, also when the editor has moved on', async () => {
  const editor = exampleEditor(['a.jpg', 'b.jpg']);
  await editor.open('a.jpg');
  commitParams({ exposure: 1 });
  await saveCurrentEdits();
  commitParams({ exposure: 2 });
  await editor.open('b.jpg');
  expect(
    editor.renderJpeg.mock.calls.map(([{ params }, options]) => [params.exposure, options?.maxSize]),
  ).toEqual([
    [2, 2048],
    [2, 640],
  ]);
  expect(editor.sent('exportSaveEditedThumb')[0]?.[0]).toBe(editor.pathOf('a.jpg'));
});

it.each([
  ['the read fails', 1, null],
  ['its crop is no JSON', 0, '{broken'],
])('leaves a stored edit alone when %s, until Reset All', async (_case, failingReads, cropJson) => {
  const editor = exampleEditor(['a.jpg']);
  editor.store('a.jpg', { exposure: 1 }, cropJson);
  editor.machine.failingReads = failingReads;
  await editor.open('a.jpg');
  expect(pictureProblemOf(state())).toBe('edit.problem.unreadableEdit');
  commitParams({ contrast: 5 });
  handleUndo();
  await saveCurrentEdits();
  expect(editor.writeCount()).toBe(0);

  applyResetAllEdits();
  await editor.wait();
  expect(editor.rows.size).toBe(0);
  expect(pictureProblemOf(state())).toBeNull();
});

it('tries a failed write again; after the second it says so, and keeps the edit for the next opening', async () => {
  const editor = exampleEditor(['a.jpg', 'b.jpg']);
  await editor.open('a.jpg');
  commitParams({ exposure: 1 });
  editor.machine.failingWrites = 1;
  expect(await saveCurrentEdits()).toBe(true);
  expect(dialogQueue.getState()).toHaveLength(0);

  commitParams({ exposure: 2 });
  editor.machine.failingWrites = 2;
  await editor.open('b.jpg');
  expect(dialogQueue.getState()).toHaveLength(1);
  expect(editor.stored('a.jpg').exposure).toBe(1);
  await editor.open('a.jpg');
  await editor.close();
  expect(editor.stored('a.jpg').exposure).toBe(2);
});

it.each([
  ['the next save', ({ wait }: Editor) => Promise.all([saveCurrentEdits(), wait()])],
  ['the next opening', async ({ open }: Editor) => open('b.jpg').then(() => open('a.jpg'))],
  [
    'the closing of the window',
    async ({ close, push }: Editor) => close().then(() => push('onPreviewBeforeClose', true)),
  ],
])('keeps what somebody else stores after a failed save, at %s', async (_case, saveAgain) => {
  const editor = exampleEditor(['a.jpg', 'b.jpg']);
  answerBeforeClose();
  editor.store('a.jpg', { exposure: 1, contrast: 2 });
  await editor.open('a.jpg');
  commitParams({ exposure: 3 });
  editor.machine.failingWrites = 2;
  await saveCurrentEdits();
  editor.store('a.jpg', { exposure: 1, contrast: 2, tint: 7 });
  await saveAgain(editor);
  await editor.close();
  expect(editor.stored('a.jpg')).toMatchObject({ exposure: 3, contrast: 2, tint: 7 });
});

it('leaves an edit from elsewhere alone once the changes of a failed save are taken back', async () => {
  const editor = exampleEditor(['a.jpg']);
  answerBeforeClose();
  await editor.open('a.jpg');
  commitParams({ exposure: 3 });
  editor.machine.failingWrites = 2;
  await saveCurrentEdits();
  handleUndo();
  editor.store('a.jpg', { tint: 7 });
  editor.push('onEditParamsUpdated', { filePath: editor.pathOf('a.jpg'), deleted: false });
  await editor.wait();
  await editor.close();
  editor.push('onPreviewBeforeClose', true);
  await editor.wait();
  expect(editor.stored('a.jpg')).toMatchObject({ exposure: 0, tint: 7 });
});

it('sends no reset when the changes of a failed save are taken back', async () => {
  const editor = exampleEditor(['a.jpg']);
  await editor.open('a.jpg');
  commitParams({ exposure: 3 });
  editor.machine.failingWrites = 2;
  await saveCurrentEdits();
  handleUndo();
  await saveCurrentEdits();
  expect(editor.sent('editParamsDelete').filter(([, isReset]) => isReset)).toEqual([]);
});

it('shows one alert while the saves of a still keep failing, and the next once that is closed', async () => {
  const editor = exampleEditor(['a.jpg']);
  await editor.open('a.jpg');
  commitParams({ exposure: 1 });
  editor.machine.failingWrites = 6;
  for (const _time of ['first', 'second']) await saveCurrentEdits();
  expect(dialogQueue.getState()).toHaveLength(1);
  dialogQueue.getState()[0]?.answer(true);
  await saveCurrentEdits();
  expect(dialogQueue.getState()).toHaveLength(1);
});

it('closes the window only after the editor, just closed itself, has merged its edit with that of another', async () => {
  const editor = exampleEditor(['a.jpg']);
  answerBeforeClose();
  await editor.open('a.jpg');
  commitParams({ exposure: 1 });
  editor.store('a.jpg', { tint: 7 });
  void editor.close(0);
  editor.push('onPreviewBeforeClose', true);
  await editor.wait();
  expect(editor.stored('a.jpg')).toMatchObject({ exposure: 1, tint: 7 });
  const order = editor.requests.map(([name]) => name);
  expect(order.indexOf('previewBeforeCloseDone')).toBeGreaterThan(order.lastIndexOf('editParamsSet'));
});

it('tries a refused edit once more when the window closes, long after the editor has', async () => {
  const editor = exampleEditor(['a.jpg']);
  await editor.open('a.jpg');
  commitParams({ exposure: 1 });
  editor.machine.failingWrites = 2;
  await editor.close();
  answerBeforeClose();
  editor.push('onPreviewBeforeClose', true);
  await editor.wait();
  expect(editor.stored('a.jpg').exposure).toBe(1);
});

it('asks before it gives up an edit that the closing window is the first to save', async () => {
  const editor = exampleEditor(['a.jpg']);
  answerBeforeClose();
  await editor.open('a.jpg');
  commitParams({ exposure: 1 });
  editor.machine.failingWrites = 8;
  const close = async () => {
    editor.push('onPreviewBeforeClose', true);
    await editor.wait();
    expect(dialogQueue.getState()).toMatchObject([{ action: 'edit.closeUnsaved' }]);
  };
  await close();
  // As Escape does.
  dialogQueue.getState()[0]?.answer(false);
  await editor.wait();
  const states = ['saving', 'waiting', 'saving', 'open'].map((state) => [state]);
  expect([editor.sent('previewBeforeCloseIs'), editor.sent('previewBeforeCloseDone')]).toEqual([states, []]);
  await close();
  dialogQueue.getState()[0]?.answer('other');
  await editor.wait();
  expect([editor.stored('a.jpg').exposure, editor.sent('previewBeforeCloseDone')]).toEqual([1, [[]]]);
});

it('never lets the second try of a write replace a newer edit', async () => {
  const editor = exampleEditor(['a.jpg']);
  await editor.open('a.jpg');
  editor.machine.failingWrites = 1;
  for (const value of [1, 2]) {
    commitParams({ exposure: value });
    void saveCurrentEdits();
  }
  await editor.wait();
  expect(editor.stored('a.jpg').exposure).toBe(2);
});

it.each([
  ['an open still', 'a.jpg', { contrast: 5 }, { exposure: 1, contrast: 5, tint: 7 }],
  ['a still that the user has left', 'b.jpg', { contrast: 5 }, { exposure: 1, contrast: 5, tint: 7 }],
  ['a removal', 'b.jpg', { exposure: 0 }, { exposure: 0, contrast: 0, tint: 7 }],
])('keeps what somebody else stores at the very moment of a save: %s', async (_case, next, here, kept) => {
  const editor = exampleEditor(['a.jpg', 'b.jpg']);
  editor.store('a.jpg', { exposure: 1 });
  await editor.open('a.jpg');
  commitParams(here);
  editor.store('a.jpg', { exposure: 1, tint: 7 });
  void saveCurrentEdits();
  await editor.open(next);
  expect(editor.stored('a.jpg')).toMatchObject(kept);
  await editor.open('a.jpg');
  expect(state().edit.params).toMatchObject(kept);
  expect(editor.renderJpeg.mock.lastCall?.[0].params).toMatchObject(kept);
});

it('keeps both of two quick saves when somebody else stores an edit before the first', async () => {
  const editor = exampleEditor(['a.jpg']);
  await editor.open('a.jpg');
  editor.store('a.jpg', { tint: 7 });
  for (const change of [{ exposure: 1 }, { contrast: 5 }]) {
    commitParams(change);
    void saveCurrentEdits();
  }
  await editor.wait();
  expect(editor.stored('a.jpg')).toMatchObject({ exposure: 1, contrast: 5, tint: 7 });
});

it('exports a still that the user has left only with its edit, and tries a failed save again for that', async () => {
  const editor = exampleEditor(['a.jpg', 'b.jpg']);
  await editor.open('a.jpg');
  commitParams({ exposure: 1 });
  editor.machine.failingWrites = 4;
  await editor.open('b.jpg');
  const mayExport = () => persistCurrentEditStateForExport(editor.pathOf('a.jpg'));
  expect([await mayExport(), editor.stored('a.jpg')]).toEqual([false, undefined]);
  expect([await mayExport(), editor.stored('a.jpg').exposure]).toEqual([true, 1]);
});

it('starts afresh with a chosen engine, which stays stored', async () => {
  const editor = exampleEditor(['a.nef']);
  editor.store('a.nef', { exposure: 1 });
  await editor.open('a.nef');
  restartEditSessionWithMode('jpg');
  expect([exposure(), canUndo(state())]).toEqual([0, false]);
  await editor.close();
  const [isReset] = editor.sent('editParamsSet')[0]?.slice(-1) ?? [];
  expect(isReset).toBe(true);
  await editor.open('a.nef');
  expect([engineOf(state()), exposure()]).toEqual(['jpg', 0]);
});

it('stores unstored paint before a save, and takes it back before any step', async () => {
  const editor = exampleEditor(['a.jpg']);
  await editor.open('a.jpg');
  commitParams({ exposure: 1 }, 'action');
  const stop = setUnstoredPaint({
    isUnderWay: () => true,
    flush: () => commitParams({ tint: 3 }),
    discard: () => true,
  });
  handleUndo();
  expect(exposure()).toBe(1);
  await saveCurrentEdits();
  stop();
  expect(editor.stored('a.jpg')).toMatchObject({ exposure: 1, tint: 3 });
});

it('makes one step of quick changes, keeps fifty steps, and leaves decode settings alone', async () => {
  const editor = exampleEditor(['a.jpg']);
  await editor.open('a.jpg');
  for (const contrast of range(1, 61)) {
    for (const share of [0.5, 1]) commitParams({ contrast: contrast * share });
    await editor.wait(500);
  }
  commit({ cameraMatchAmount: 40 });
  handleUndo();
  expect(state().edit.params.contrast).toBe(59);
  while (canUndo(state())) handleUndo();
  expect(state().edit).toMatchObject({ params: { contrast: 11 }, cameraMatchAmount: 40 });
  commitParams({ tint: 1 });
  expect(canRedo(state())).toBe(false);
});

it.each([
  [[1, 1, 1], 'e.jpg'],
  [[1, 1, -1], 'b.jpg'],
  [[1, 1, 1, 1, 1, 1], 'e.jpg'],
] as const)(
  'goes the steps %j at once while a still is loading, so that stars reach what is shown',
  async (steps, name) => {
    const editor = exampleEditor(['a.jpg', 'b.jpg', 'c.mov', 'd.jpg', 'e.jpg']);
    await editor.open('a.jpg', 0);
    for (const direction of steps) navigateStill(direction);
    expect(useFileStore.getState().stillPreviewPath).toBe(editor.pathOf(name));
    await editor.wait();
    expect(filePathOf(state())).toBe(editor.pathOf(name));
  },
);

it('stores what a simple model says, whatever the user does', async () => {
  const names = ['a.jpg', 'b.nef', 'c.jpg', 'd.nef'];
  const editor = exampleEditor(names);
  let seed = 17;
  const random = (below: number) => {
    seed = (seed * 48271) % 2147483647;
    return seed % below;
  };
  /** An edit is its exposure here, and 0 is none. */
  const stored = new Map(names.map((name) => [name, 0]));
  /** A stored edit also holds its crop's orientation, which a reset takes away even at an exposure of 0. */
  const stepOf = (exposure: number, isFromRow = false) => ({ exposure, isFromRow });
  let open = { name: 'a.jpg', steps: [stepOf(0)], at: 0, now: stepOf(0) };
  let writes = 0;

  const record = () => {
    if (!isEqual(open.steps[open.at], open.now)) open.steps = [...open.steps.slice(0, ++open.at), open.now];
  };
  const step = (direction: number) => {
    record();
    if (open.steps[open.at + direction] !== undefined) open.at += direction;
    open.now = open.steps[open.at] ?? open.now;
  };
  const save = () => {
    if (stored.get(open.name) !== open.now.exposure) writes++;
    stored.set(open.name, open.now.exposure);
  };
  const goTo = async (name = open.name) => {
    await editor.open(name, 20);
    const now = stepOf(stored.get(name) ?? 0, stored.get(name) !== 0);
    open = { name, steps: [now], at: 0, now };
  };
  const other = (name: string) => names[(names.indexOf(name) + 1 + random(3)) % names.length] ?? name;

  const actions = {
    slide() {
      open.now = stepOf(random(4), open.now.isFromRow);
      commitParams({ exposure: open.now.exposure });
    },
    paste() {
      record();
      open.now = stepOf(random(4), open.now.isFromRow);
      record();
      commitParams({ exposure: open.now.exposure }, 'action');
    },
    undo: () => [step(-1), handleUndo()],
    redo: () => [step(1), handleRedo()],
    rest: () => Promise.all([record(), editor.wait(500 + random(2000))]),
    async reset() {
      record();
      open.now = stepOf(0);
      record();
      save();
      applyResetAllEdits();
      await editor.wait(0);
    },
    next: () => Promise.all([save(), goTo(other(open.name))]),
    async passBy() {
      save();
      const passed = other(open.name);
      await editor.open(passed, 0);
      commitParams({ exposure: 5 });
      await goTo(other(passed));
    },
    async close() {
      save();
      await editor.close(random(2) * 2000);
      await goTo();
    },
  };

  await goTo();
  const choices = Object.entries(actions);
  for (const count of range(600)) {
    const [action = '', run] = choices[random(choices.length)] ?? [];
    await run?.();
    const found = names.map((name) => editor.stored(name)?.exposure ?? 'none');
    expect({ count, action, shown: exposure(), found, writes: editor.writeCount() }).toEqual({
      count,
      action,
      shown: open.now.exposure,
      found: names.map((name) => stored.get(name) || 'none'),
      writes,
    });
  }
});
