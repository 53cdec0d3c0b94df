import { expect, it, vi } from 'vitest';
import { DEFAULT_RAW_SETTINGS } from '../../../common/decoding/rawSettings.ts';
import { type EditParamsRow, isSamePayload } from '../../../common/edit/editParams.ts';
import { exampleWindow } from '../testing/exampleWindow.ts';
import { findEditedPaths } from './findEditedPaths.ts';

const FULL_FRAME = { x: 0, y: 0, w: 1, h: 1 };
const CURVE = [43, 85, 128, 170, 213];
const UNTOUCHED = {
  cropRect: FULL_FRAME,
  engine: 'libraw',
  librawHighlightMode: 'clip',
  toneCurvePoints: CURVE,
};

const row = (crop: object | null, params: object = { exposure: 0, cropSize: 100 }) => ({
  filePath: '/v/a.nef',
  paramsJson: JSON.stringify(params),
  cropJson: crop && JSON.stringify(crop),
  updatedAt: 1,
});

it.each([
  ['main', ['/v/empty.nef']],
  ['preview', []],
])('lists only real edits; the %s window clears %j', async (name, cleared) => {
  const edits = new Map([
    ['/v/empty.nef', row(UNTOUCHED)],
    ['/v/edited.nef', row(UNTOUCHED, { exposure: 1 })],
    ['/v/soon-edited.nef', row(UNTOUCHED)],
  ]);
  const address = `kivoma-app://app/${name}.html`;
  const { requests } = exampleWindow(
    {
      editParamsListPaths: () => [...edits.keys()],
      editParamsGet: (filePath: string) => edits.get(filePath) ?? null,
      rawGetSettings: () => DEFAULT_RAW_SETTINGS,
      editParamsDelete: (filePath: string, _isReset: boolean, replaces: EditParamsRow) =>
        isSamePayload(replaces, edits.get(filePath) ?? null),
      exportDeleteEditedPreview: () => ({ ok: true }),
      regenerateThumbnails: () => {},
    },
    { address },
  );

  expect(await findEditedPaths()).toEqual(['/v/edited.nef']);
  edits.set('/v/soon-edited.nef', row(UNTOUCHED, { exposure: 2 }));

  await vi.waitFor(() => expect(requests.length).toBeGreaterThanOrEqual(name === 'main' ? 9 : 5));
  const discarded = requests.flatMap(([request, path]) =>
    request === 'exportDeleteEditedPreview' ? [path] : [],
  );
  expect(discarded).toEqual(cleared);
});
