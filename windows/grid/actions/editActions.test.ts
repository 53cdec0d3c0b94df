import { expect, it, vi } from 'vitest';
import { dialogQueue } from '../../dialogs/index.ts';
import { useFileStore } from '../../state/index.ts';
import { exampleWindow } from '../../state/testing/exampleWindow.ts';
import { removeEdit } from './editActions.ts';

it('removes the other edits when one fails, and has their thumbnails made anew', async () => {
  const targets = ['/p/a.jpg', '/p/locked.jpg', '/p/c.jpg'];
  const { requests } = exampleWindow({
    editParamsDelete(filePath: string) {
      if (filePath === '/p/locked.jpg') throw new Error('database is locked');
      return true;
    },
    exportDeleteEditedPreview: () => ({ ok: true }),
    regenerateThumbnails: () => undefined,
    clearMetadataCache: () => undefined,
  });
  useFileStore.setState({ editedFilePaths: new Set(targets) });
  const report = vi.spyOn(console, 'error').mockReturnValue();

  const removal = removeEdit({ store: useFileStore.getState(), file: undefined, targets });
  dialogQueue.getState()[0]?.answer(true);
  await removal;
  expect([...useFileStore.getState().editedFilePaths]).toEqual(['/p/locked.jpg']);
  expect(requests).toContainEqual(['regenerateThumbnails', targets]);
  expect(report).toHaveBeenCalledWith('[background]', new Error('database is locked'));
});
