import { afterAll, beforeAll, expect, it } from 'vitest';
import { type Launched, launchApplication } from './support/launchApplication.ts';

let running: Launched;
beforeAll(async () => {
  running = await launchApplication();
  await running.page.locator('main').waitFor();
});
afterAll(() => running.quit());

const photograph = { filePath: '/a.jpg', fileName: 'a.jpg', mediaType: 'still' };

/** Presses a key in a control, with a photograph selected. Returns the effect on the photograph and the grid. */
async function pressIn(control: string, key: string) {
  const { page } = running;
  await page.evaluate(
    ([file, html]) => {
      const { getState, setState } = Reflect.get(globalThis, '__kivoFileStore');
      setState({
        files: [file],
        selectedFile: file,
        selectedFiles: new Set([file.filePath]),
        thumbSize: 200,
      });
      getState().setFileRating([file.filePath], 0);
      const document = Reflect.get(globalThis, 'document');
      document.querySelector('#control')?.remove();
      document.querySelector('main').insertAdjacentHTML('afterbegin', html);
      document.querySelector('#control').focus();
    },
    [photograph, control] as const,
  );
  await page.keyboard.press(key);
  return page.evaluate((filePath) => {
    const { fileRatings, thumbSize } = Reflect.get(globalThis, '__kivoFileStore').getState();
    return { stars: fileRatings.get(filePath) ?? 0, thumbSize };
  }, photograph.filePath);
}

it.each([
  ['the page', '<div id="control"></div>', 3],
  ['a button', '<button id="control">B</button>', 3],
  ['a slider', '<input id="control" type="range">', 3],
  ['a text field', '<input id="control">', 0],
  ['an editable text', '<p id="control" contenteditable>P</p>', 0],
  ['a list box', '<ul id="control" role="listbox" tabindex="0"></ul>', 0],
  ['a dialog', '<div id="control" tabindex="0" data-kivo-modal-blocking="true"></div>', 0],
])('a 3 that is pressed in %s', async (_where, control, stars) => {
  expect(await pressIn(control, '3')).toEqual({ stars, thumbSize: 200 });
});

it.each([
  ['a text field', '<input id="control">', 240],
  ['a dialog', '<div id="control" tabindex="0" data-kivo-modal-blocking="true"></div>', 200],
])('Control and = in %s', async (_where, control, thumbSize) => {
  expect(await pressIn(control, 'Control+=')).toEqual({ stars: 0, thumbSize });
});

it('closes a message with Enter that has come between the clicks of a double click', async () => {
  const { page } = running;
  const clip = { filePath: '/a.nev', codecType: 'NRAW', mediaType: 'movie' };
  await page.evaluate(`void __kivoFileStore.getState().openVideoPlayer(${JSON.stringify(clip)})`);
  const message = page.getByRole('dialog', { name: 'The video player could not be started' });
  await message.waitFor();
  await page.mouse.move(10, 10);
  await page.mouse.down({ clickCount: 2 });
  await page.mouse.up({ clickCount: 2 });
  await page.keyboard.press('Enter');
  await message.waitFor({ state: 'detached', timeout: 10_000 });
});
