import { expect, it, vi } from 'vitest';
import { dialogQueue } from '../dialogs/index.ts';
import { finishBeforeClose } from './finishBeforeClose.ts';
import { answerBeforeClose } from './pendingSaves.ts';
import { exampleWindow } from './testing/exampleWindow.ts';

it.each([
  ['waits for the work when the user wants that', false, ['finished', 'closed']],
  ['closes at once when the user wants that', true, ['closed']],
  ['does not ask when nothing is going on', null, ['closed']],
])('%s', async (_what, closesNow, expected) => {
  const { push } = exampleWindow();
  const done: string[] = [];
  answerBeforeClose({
    onPreviewBeforeClose: window.vexaAPI.onPreviewBeforeClose,
    previewBeforeCloseDone: () => done.push('closed'),
  });
  finishBeforeClose({
    question: () => (closesNow === null ? null : () => 'Photos are still being imported'),
    finish: async () => done.push('finished'),
  });
  push('onPreviewBeforeClose');
  if (closesNow !== null) {
    await vi.waitFor(() => expect(dialogQueue.getState()).toHaveLength(1));
    expect(done).toEqual([]);
    dialogQueue.getState()[0]?.answer(closesNow);
  }
  await vi.waitFor(() => expect(done).toEqual(expected));
  expect(dialogQueue.getState()).toEqual([]);
});
