import { expect, it, vi } from 'vitest';
import { dialogQueue } from '../../dialogs/index.ts';
import { useFileStore } from '../../state/index.ts';
import { drawStoredEdit } from '../results/derivedPictures.ts';
import { commit, commitParams } from '../session/commit.ts';
import { useEditor } from '../session/editorStore.ts';
import { pictureProblemOf } from '../session/problems.ts';
import { canUndo, engineOf, isDeveloping } from '../session/selectors.ts';
import { exampleEditor } from '../session/testing/exampleEditor.ts';

const state = useEditor.getState;
const onMac = () => vi.stubGlobal('navigator', { platform: 'MacIntel' });
const HE = { libraw: 'HE_NOT_SUPPORTED' };

it.each([
  // file, stored engine, SDK, errors → shown, problem, dialogs, engine stored with the next change
  ['a.nef', 'nikon-sdk', false, {}, 'libraw', null, 0, 'nikon-sdk'],
  ['a.nef', 'libraw', false, HE, 'jpg', 'edit.problem.highEfficiency', 0, 'libraw'],
  ['a.nef', 'libraw', true, HE, 'nikon-sdk', null, 1, 'nikon-sdk'],
  ['a.nef', 'apple-raw', true, {}, 'nikon-sdk', null, 1, 'nikon-sdk'],
  ['a.nef', 'apple-raw', false, HE, 'jpg', 'edit.problem.highEfficiency', 1, 'apple-raw'],
  ['a.arw', 'apple-raw', true, {}, 'libraw', null, 1, 'libraw'],
  ['a.arw', 'libraw', false, { libraw: 'timed out' }, 'jpg', 'edit.problem.decodeFailed', 0, 'libraw'],
  [
    'a.dng',
    'libraw',
    false,
    { libraw: 'DNG_SDK_INVALID_DNG' },
    'jpg',
    'edit.problem.decodeFailed',
    1,
    'libraw',
  ],
])(
  'shows %s stored for %s (SDK: %s, %j) and keeps its edit',
  async (name, engine, nikonSdk, decodeErrors, shown, problem, dialogs, engineAfterChange) => {
    const editor = exampleEditor([name]);
    onMac();
    Object.assign(editor.machine, {
      installed: { nikonSdk, appleRaw: true },
      decodeErrors: { ...decodeErrors, 'apple-raw': 'crashed' },
    });
    editor.store(name, { exposure: 1 }, { engine, enginePinned: true });
    await editor.open(name);
    expect([state().picture?.engine, pictureProblemOf(state()), isDeveloping(state())]).toEqual([
      shown,
      problem,
      false,
    ]);
    expect(dialogQueue.getState()).toHaveLength(dialogs);
    await editor.close();
    expect(editor.writeCount()).toBe(0);

    await editor.open(name);
    commitParams({ tint: 2 });
    await editor.close();
    expect(editor.stored(name)).toMatchObject({ exposure: 1, tint: 2, engine: engineAfterChange });
    const mayPass = Object.values(decodeErrors).includes('timed out');
    expect(editor.sent('exportSaveEditedPreview')).toHaveLength(mayPass ? 0 : 1);
  },
);

it('draws a stored edit of a file that no engine develops on the embedded JPEG, as the editor shows it', async () => {
  const editor = exampleEditor(['a.nef']);
  editor.machine.installed.nikonSdk = true;
  editor.machine.decodeErrors = { ...HE, 'nikon-sdk': 'NIKON_RAW_NOT_SUPPORTED' };
  editor.store('a.nef', { exposure: 1 }, { engine: 'libraw', enginePinned: true });
  editor.forgetPreview('a.nef');
  const drawn = drawStoredEdit(editor.pathOf('a.nef'));
  await editor.wait();
  await drawn;
  expect(editor.sent('exportSaveEditedPreview')).toHaveLength(1);
});

it('shows no dialog in the hidden editor of a phone', async () => {
  const editor = exampleEditor(['a.dng'], { address: 'kivoma-app://app/preview.html?remoteWorker=edit' });
  editor.machine.decodeErrors = { libraw: 'DNG_SDK_DECODE_FAILED' };
  await editor.open('a.dng');
  expect(dialogQueue.getState()).toEqual([]);
});

it('covers the wait with the stored preview, and shows the embedded one except for LibRaw’s own formats', async () => {
  const editor = exampleEditor(['a.dng', 'b.nef']);
  editor.store('a.dng', { exposure: 1 });
  await editor.open('a.dng', 100);
  expect([state().picture?.engine, state().placeholderSrc]).toEqual(['jpg', expect.any(String)]);
  commitParams({ tint: 1 });
  expect(state().placeholderSrc).toBeNull();

  // The decode of the first still arrives meanwhile.
  await editor.open('b.nef', 950);
  expect(state().picture).toBeNull();
  await editor.wait();
  expect(state().picture?.engine).toBe('libraw');
});

it('decodes again only for settings that change the pixels', async () => {
  const editor = exampleEditor(['a.nef']);
  await editor.open('a.nef');
  const { picture } = state();
  commit({ librawAutoEvEnabled: false, cameraMatchAmount: 5, pictureControl: 'vivid' });
  commitParams({ exposure: 1 });
  commit({ librawFbddNr: 'full' });
  commit({ librawFbddNr: 'off' });
  await editor.wait();
  expect(editor.sent('editmodeRaw16Generic').map(([, options]) => options)).toMatchObject([
    { librawFbddNr: 'off', cancellable: true },
    { librawFbddNr: 'full' },
  ]);
  expect(state().picture).toBe(picture);
});

it('takes the camera’s crop as neither an edit nor an undo step', async () => {
  const editor = exampleEditor(['a.arw']);
  const cameraCrop = { x: 0, y: 0.1, w: 1, h: 0.8 };
  editor.machine.report = { ...editor.machine.report, cameraCrop };
  await editor.open('a.arw');
  expect([state().edit.cropRect, canUndo(state())]).toEqual([cameraCrop, false]);
  await editor.close();
  expect(editor.writeCount()).toBe(0);
});

it('keeps an HLG NEF within what the SDK can do, and stores that only with a change', async () => {
  const editor = exampleEditor(['a.nef']);
  onMac();
  editor.machine.installed.nikonSdk = true;
  editor.store('a.nef', { exposure: 1, dehaze: 20 }, { pictureControl: 'vivid', activeDLighting: 'high' });
  useFileStore
    .getState()
    .batchSetFileMetadata([{ filePath: editor.pathOf('a.nef'), metadata: { profile: 'HLG' } }]);
  await editor.open('a.nef');
  commitParams({ vibrance: 30 });
  expect(state().edit.params).toMatchObject({ exposure: 1, dehaze: 0, vibrance: 0 });
  expect(editor.sent('editmodeNefRaw16').at(-1)?.[1]).toMatchObject({
    pictureControl: 'asshot',
    activeDLighting: 'off',
  });
  await editor.close();
  expect(editor.writeCount()).toBe(0);
});

it.each([
  ['LibRaw', false, true],
  ["the maker's SDK", true, false],
])('stores a tone curve of an HLG NEF as %s develops it', async (_engine, nikonSdk, isStored) => {
  const editor = exampleEditor(['a.nef']);
  editor.machine.installed.nikonSdk = nikonSdk;
  useFileStore
    .getState()
    .batchSetFileMetadata([{ filePath: editor.pathOf('a.nef'), metadata: { profile: 'Standard (HLG)' } }]);
  await editor.open('a.nef');
  commitParams({ exposure: 1 });
  commit({ toneCurveEnabled: true });
  await editor.close();
  expect(editor.stored('a.nef').toneCurveEnabled).toBe(isStored);
});

it('follows a pasted engine, and saves it soon', async () => {
  const editor = exampleEditor(['a.nef']);
  editor.machine.installed.nikonSdk = true;
  editor.store('a.nef', {}, { engine: 'libraw', enginePinned: true });
  await editor.open('a.nef');
  commit(
    (edit) => ({ ...edit, engine: 'nikon-sdk', params: { ...edit.params, fixedKelvin: 4000 } }),
    'action',
  );
  await editor.wait(1500);
  expect([engineOf(state()), state().picture?.engine]).toEqual(['nikon-sdk', 'nikon-sdk']);
  expect(editor.stored('a.nef')).toMatchObject({ engine: 'nikon-sdk', fixedKelvin: 4000 });
});

it('has the next still developed with the very options that opening it will ask for', async () => {
  const editor = exampleEditor(['a.nef', 'b.nef']);
  editor.store('b.nef', {}, { librawFbddNr: 'full' });
  useFileStore.getState().addEditedFilePath(editor.pathOf('b.nef'));
  await editor.open('a.nef');
  const [, order] = editor.sent('editmodePrefetchDecode').at(-1) ?? [];
  await editor.open('b.nef');
  const [filePath, options] = editor.sent('editmodeRaw16Generic').at(-1) ?? [];
  expect(order).toEqual({
    engine: 'libraw',
    filePath,
    options: { ...Object(options), cancellable: undefined },
  });
});

it('asks the main process nothing while a slider moves, and Apple RAW once when its own has come to rest', async () => {
  const editor = exampleEditor(['a.arw']);
  onMac();
  editor.machine.installed.appleRaw = true;
  editor.store('a.arw', {}, { engine: 'apple-raw', enginePinned: true });
  await editor.open('a.arw');
  const drag = async (moveTo: (value: number) => void) => {
    editor.requests.length = 0;
    for (const value of [10, 20, 30]) {
      moveTo(value);
      await editor.wait(100);
    }
    await editor.wait();
  };

  await drag((contrast) => commitParams({ contrast }));
  expect(editor.requests).toEqual([]);
  await drag((appleRawColorNoiseReduction) => commit({ appleRawColorNoiseReduction }));
  expect(editor.sent('editmodeAppleRaw16')).toMatchObject([
    [editor.pathOf('a.arw'), { colorNoiseReductionAmount: 0.3 }],
  ]);
});
