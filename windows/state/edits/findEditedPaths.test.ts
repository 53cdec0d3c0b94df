/*
 * Looks up the edited paths as the main window and as a preview window, told apart by their
 * address. Both leave out the empty edits, but only the main window clears them.
 */
import { expect, it, vi } from 'vitest';
import { DEFAULT_RAW_SETTINGS } from '../../../common/decoding/rawSettings.ts';
import type { EditParamsRow } from '../../../common/edit/editParams.ts';
import { exampleWindow } from '../testing/exampleWindow.ts';
import { findEditedPaths } from './findEditedPaths.ts';

const row = (filePath: string): EditParamsRow => ({
  filePath,
  paramsJson: '{}',
  cropJson: '{}',
  updatedAt: 1,
});

it.each([
  ['main', ['/v/empty.nef']],
  ['preview', []],
])('lists only real edits; the %s window clears %j', async (name, cleared) => {
  const { requests } = exampleWindow(
    {
      editParamsListPaths: () => ['/v/empty.nef', '/v/edited.nef', '/v/just-edited.nef'],
      rawGetSettings: () => DEFAULT_RAW_SETTINGS,
      editParamsListEmpty: () => [row('/v/just-edited.nef'), row('/v/empty.nef')],
      // False stands for an edit that changed after it was listed as empty: its pictures stay,
      // though this answer still leaves its path out.
      editParamsDelete: (filePath: string) => filePath !== '/v/just-edited.nef',
      exportDeleteEditedPreview: () => ({ ok: true }),
      regenerateThumbnails: () => {},
    },
    { address: `kivoma-app://app/${name}.html` },
  );
  expect(await findEditedPaths()).toEqual(['/v/edited.nef']);
  const discarded = () =>
    requests.flatMap(([request, path]) => (request === 'exportDeleteEditedPreview' ? [path] : []));
  // The clearing goes on after `findEditedPaths` has answered, so its requests may come later.
  await vi.waitFor(() => expect(discarded()).toEqual(cleared));
});
