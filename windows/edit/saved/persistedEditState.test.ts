import { delay, range } from 'es-toolkit';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { exampleWindow } from '../../state/testing/exampleWindow.ts';
import { applyClipboardToFiles } from './applyClipboardToFiles.ts';
import { waitForEditExportOwnership } from './exportOwnership.ts';
import { persistedEditState } from './persistedEditState.ts';

let steps: string[];

beforeEach(() => {
  vi.useFakeTimers();
  steps = [];
  const step = (name: string) => (filePath: string | string[]) => {
    if (filePath === 'locked') throw new Error('database is locked');
    steps.push(`${name} ${filePath}`);
    return true;
  };
  exampleWindow({
    editParamsGet: () => null,
    editParamsSet: step('set'),
    editParamsDelete: step('delete'),
    regenerateThumbnails: (filePaths: string[]) => void step('regenerate')(filePaths),
    exportDeleteEditedPreview(filePath: string) {
      step('delete preview')(filePath);
      return { ok: true };
    },
  });
});
afterEach(() => vi.useRealTimers());

/** Its pictures take a second to draw. */
const save = (filePath: string, name: string, deferArtifacts = true) =>
  persistedEditState.save({
    filePath,
    payload: { paramsJson: '{}', cropJson: null },
    deferArtifacts,
    async syncArtifacts() {
      await delay(1000);
      steps.push(`drawn ${name}`);
    },
  });

it('draws only the last of several saves, one still after the other, a moment after the last save', async () => {
  await save('a', 'a1');
  await save('a', 'a2');
  await vi.advanceTimersByTimeAsync(100);
  await save('b', 'b1');
  await vi.advanceTimersByTimeAsync(1349);
  expect(steps.splice(0)).toEqual(['set a', 'set a', 'set b']);
  await vi.advanceTimersByTimeAsync(1);
  expect(steps.splice(0)).toEqual(['drawn a2']);
  await vi.runAllTimersAsync();
  expect(steps).toEqual(['drawn b1']);
});

it('begins no further picture while the window has other work', async () => {
  await save('a', 'a1');
  await save('b', 'b1');
  await vi.advanceTimersByTimeAsync(1200);
  persistedEditState.postponeArtifactJobs();
  await vi.advanceTimersByTimeAsync(1300);
  expect(steps.splice(0)).toEqual(['set a', 'set b', 'drawn a1']);
  await vi.runAllTimersAsync();
  expect(steps).toEqual(['drawn b1']);
});

it.each([
  ['a flush', () => persistedEditState.flushDeferredArtifacts('a'), 'drawn waiting'],
  ['a save that does not defer', () => save('a', 'own', false), 'drawn own'],
])('%s answers when the pictures are drawn', async (_what, act, drawn) => {
  await save('a', 'waiting');
  void act().then(() => steps.push('answered'));
  await vi.runAllTimersAsync();
  expect(steps.filter((step) => step !== 'set a')).toEqual([drawn, 'answered']);
});

it('removes an edit at once, so that a newer one and its pictures stay', async () => {
  await save('a', 'old');
  await vi.advanceTimersByTimeAsync(400);
  void persistedEditState.clear({ filePath: 'a', afterClear: () => steps.push('unmarked') });
  await vi.advanceTimersByTimeAsync(100);
  await save('a', 'new');
  await vi.runAllTimersAsync();
  expect(steps).toEqual([
    'set a',
    'delete a',
    'unmarked',
    'set a',
    'drawn old',
    'delete preview a',
    'regenerate a',
    'drawn new',
  ]);
});

it('fails, and leaves the still marked, when its edit cannot be deleted', async () => {
  const clearing = persistedEditState.clear({ filePath: 'locked', afterClear: () => steps.push('unmarked') });
  await expect(clearing).rejects.toThrow('locked');
  expect(steps).toEqual([]);
});

it('pastes onto each still once, and begins no other after one that cannot be stored', async () => {
  const clip = { params: {}, cropJson: null, keys: [], cropMode: 'merge' } as const;
  const filePaths = ['a', 'a', 'locked', ...range(40).map(String)];
  const pasting = applyClipboardToFiles({ clip, filePaths, deletePreview: true });
  await expect(pasting).rejects.toThrow('locked');
  expect(steps.filter((step) => step.endsWith(' a'))).toEqual(['set a', 'delete preview a']);
  expect(steps).not.toContain('set 39');
});

it.each([
  ['a', 100, true],
  ['a', 5000, false],
  ['b', 0, false],
])(
  'while %s is shown and the edit is read after %d ms, an export may save: %s',
  async (shown, readMs, maySave) => {
    const readAt = Date.now() + readMs;
    const answer = waitForEditExportOwnership({
      targetPath: 'a',
      getLiveFilePath: () => shown,
      getOwnerPath: () => (Date.now() >= readAt ? 'a' : null),
    });
    await vi.runAllTimersAsync();
    expect(await answer).toBe(maySave);
  },
);
