import { expect, it, vi } from 'vitest';
import { answerBeforeClose, saveBeforeClose } from './pendingSaves.ts';

it('lets the window close once everything was tried, whatever fails', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const done: string[] = [];
  let askToClose = () => {};
  answerBeforeClose({
    onPreviewBeforeClose: (callback) => {
      askToClose = callback;
      return () => {};
    },
    previewBeforeCloseDone: () => done.push('closed'),
  });
  saveBeforeClose(() => {
    throw new Error('disk full');
  });
  saveBeforeClose(async () => {
    await Promise.resolve();
    done.push('saved');
  });
  const forget = saveBeforeClose(async () => void done.push('no longer wanted'));
  forget();

  askToClose();

  await vi.waitFor(() => expect(done).toEqual(['saved', 'closed']));
});
