import { copyFileSync, existsSync, writeFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { expect, it } from 'vitest';
import { moreSampleMedia } from '../common/testing/sampleMedia.ts';
import { syntheticDng } from '../common/testing/syntheticDng.ts';
import { installStandIns } from '../main/decoders/testing/standIns.ts';
import { openEditor, pressKeys, storedEdit } from './support/editor.ts';
import { centreOf, launchWithFolder, photoFolder, writePhoto } from './support/viewer.ts';

const sidebar = (page: Page) => page.locator('[data-editor-sidebar]');
const button = (page: Page, name: string | RegExp) =>
  sidebar(page).getByRole('button', { name, exact: true });
const toggleSection = (page: Page, title: string) =>
  sidebar(page).locator('summary', { hasText: title }).click();
/**
 * The last match is taken, as a name can occur more than once in the sidebar.
 */
const slider = (page: Page, name: string) => sidebar(page).getByRole('slider', { name, exact: true }).last();
/**
 * Makes the page write its pending edit now. Reading the stored edit without this could give an
 * older state.
 */
const save = (page: Page) => page.evaluate('__kivomaFlushEditForExport()');

/** Moves a slider, and names the rows in which the sidebar has changed before anything else could happen. */
const rowsChangedByStep = (page: Page, key: string, value: number) =>
  page.evaluate(`(async () => {
    const changes = [];
    const watched = { subtree: true, attributes: true, characterData: true, childList: true };
    const sidebar = document.querySelector('[data-editor-sidebar]');
    new MutationObserver((records) => changes.push(...records)).observe(sidebar, watched);
    const input = sidebar.querySelector('[data-slider="${key}"] input');
    input.valueAsNumber = ${value};
    input.dispatchEvent(new Event('input', { bubbles: true }));
    await new Promise(queueMicrotask);
    const elements = changes.map(({ target }) => (target instanceof Element ? target : target.parentElement));
    return [...new Set(elements.map((element) => element.closest('[data-slider]')?.dataset.slider))];
  })()`);

it('changes a photograph by slider, wheel, curve and crop shape', async () => {
  using folder = photoFolder();
  await writePhoto(folder.file('a.jpg'));
  await using running = await launchWithFolder(folder.path);
  const { page } = running;
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await openEditor(page, 'a.jpg');

  // Besides the input, only its own row may change. If a step redrew other parts of the sidebar,
  // the list would have more entries.
  expect(await rowsChangedByStep(page, 'contrast', 30)).toEqual(['contrast']);
  await slider(page, 'Shadows').fill('20');
  // The double click near the left end of the row undoes the 20 just set, so shadows is stored as
  // 0.
  await page.locator('[data-slider="shadows"]').dblclick({ position: { x: 20, y: 8 } });
  await page.locator('[data-wheel-slider="exposure"]').hover();
  // One notch upwards adds 0.1, and also gives the row the focus, though it was only hovered.
  await page.mouse.wheel(0, -100);
  await page.locator('[data-slider="exposure"][data-focused="true"]', { hasText: '+0.10' }).waitFor();
  await slider(page, 'Saturation').fill('-100');
  // Nothing here moves Vibrance by hand, so the -100 stored for it comes from this button.
  await button(page, 'B&W').click();

  await toggleSection(page, 'Tone Curve');
  const plot = sidebar(page).getByRole('img', { name: /^Tone curve/ });
  const handles = plot.locator('g');
  // The raw mouse moves below use window coordinates and don't scroll by themselves, so the plot
  // has to be in view first.
  await plot.evaluate((element) => element.scrollIntoView());
  // A right click on a handle must not switch the curve on. The drag after it does, and
  // toneCurveEnabled ends as true.
  await handles.first().click({ button: 'right' });
  expect(await sidebar(page).getByLabel('Enable Curve').isChecked()).toBe(false);
  await handles.first().hover();
  await page.mouse.down();
  // The pointer goes as far as the last handle and up to the top edge. The point is stored as
  // 127.5, 255: it stops half a level before its neighbour at 128, so that the points keep their
  // order.
  await page.mouse.move((await centreOf(handles.last())).x, 0);
  await page.mouse.up();

  await toggleSection(page, 'Crop');
  // The photo is 600 × 400, so its largest square is 400 × 400, or 160,000 pixels, shown as 0.16
  // MP.
  await button(page, '1:1').click();
  await sidebar(page).getByText('Crop: 400 × 400 px / 0.16 MP').waitFor();
  await sidebar(page).getByLabel('Custom Ratio', { exact: true }).check();
  await sidebar(page).getByLabel('Custom Ratio W').selectText();
  // Typed key by key, so the field passes through 0 and "0." on the way. With the other side left
  // at 2, the ratio is 0.25, and a height of 400 gives a width of 100.
  await page.keyboard.type('0.5');
  await sidebar(page).getByText('Crop: 100 × 400 px').waitFor();
  // Free keeps the present crop, but has no ratio that could be turned, so Portrait is disabled.
  await button(page, 'Free').click();
  expect(await button(page, 'Portrait').isDisabled()).toBe(true);
  await sidebar(page).getByText('Crop: 100 × 400 px').waitFor();

  await save(page);
  expect(await storedEdit(page, folder.file('a.jpg'))).toMatchObject({
    exposure: 0.1,
    contrast: 30,
    shadows: 0,
    saturation: -100,
    vibrance: -100,
    toneCurveEnabled: true,
    toneCurvePoints: [-2, 0, 0, 127.5, 255, 128, 128, 170, 170, 213, 213, 255, 255],
    cropCustomW: 0.5,
  });
  expect(await page.evaluate("localStorage['kivoma-editmode-tone-curve-open']")).toBe('true');
});

it('develops with the Nikon SDK only on Apply, and with Apple RAW at each change', async () => {
  using folder = photoFolder();
  using programs = photoFolder();
  const preview = await sharp({ create: { width: 96, height: 64, channels: 3, background: 'grey' } })
    .jpeg()
    .toBuffer();
  writeFileSync(folder.file('a.nef'), syntheticDng({ width: 96, height: 64, preview }));
  const standIns = installStandIns(programs.path, ['nikon-sdk-helper', 'Kivoma-AppleRaw']);
  // Searches the calls made so far, each joined into one line, so a pattern can span several
  // arguments and also checks their order.
  const wasAskedFor = (words: RegExp) => standIns.calls().some((call) => words.test(call.join(' ')));
  await using running = await launchWithFolder(folder.path, { env: { KIVOMA_PROGRAMS: programs.path } });
  const { page } = running;
  await page.emulateMedia({ reducedMotion: 'reduce' });
  // Has to happen before the editor opens, so that it finds a Mac when it decides on the engines.
  await page.evaluate("Object.defineProperty(navigator, 'platform', { value: 'MacIntel' })");
  await openEditor(page, 'a.nef');

  await toggleSection(page, 'Nikon SDK');
  const picker = page.getByRole('dialog', { name: 'Picture Control' });
  await button(page, /^Shot.*Preview$/).click();
  await expect.poll(() => picker.locator('img').count()).toBe(3);
  // Decoding fails for a broken image, so this checks more than the presence of the three
  // elements.
  await picker
    .locator('img')
    .first()
    .evaluate((sample) => Object(sample).decode());
  await page.keyboard.press('Escape');
  await button(page, /^Shot.*Preview$/).click();
  await picker.getByRole('button', { name: /^Dream/ }).click();
  // Choosing a Picture Control starts it at full strength, and only then is the level lowered to
  // 40.
  expect(await slider(page, 'PC Apply Level').inputValue()).toBe('100');
  await slider(page, 'PC Apply Level').fill('40');
  const dLighting = sidebar(page).getByLabel('Active D-Lighting');
  await dLighting.selectOption('high');
  // Once its list is closed, A is the editor's key again, and doesn't choose "Auto".
  await dLighting.click();
  await pressKeys(page, 'Escape', 'a');
  await page.locator('[data-slider="exposure"][data-focused="true"]').waitFor();
  await save(page);
  // Picture Control, level and D-Lighting are still waiting for Apply. Even an explicit save must
  // not store them.
  expect(await storedEdit(page, folder.file('a.nef'))).toBeNull();
  await button(page, 'Apply SDK').click();
  await expect.poll(() => wasAskedFor(/--pc dream --pc-apply-level 40 --adl high/)).toBe(true);
  await sidebar(page)
    .getByText(/^Last exact \d/)
    .waitFor();

  // Only a new colour temperature takes the place of the two sliders.
  const kelvin = sidebar(page).getByLabel('Fixed WB (K)');
  await slider(page, 'Tint').fill('10');
  // An empty field and 900 are both refused. Each must leave the tint at 10, whereas the accepted
  // 4300 sets it to 0.
  for (const refused of ['', '900']) {
    await kelvin.fill(refused);
    await kelvin.press('Enter');
  }
  expect(await slider(page, 'Tint').inputValue()).toBe('10');
  await kelvin.fill('4300');
  await kelvin.press('Enter');
  await save(page);
  expect(await storedEdit(page, folder.file('a.nef'))).toMatchObject({
    pictureControl: 'dream',
    pcApplyLevel: 40,
    activeDLighting: 'high',
    fixedKelvin: 4300,
    tint: 0,
  });

  // A double click on the name of the current engine opens the dialog in which another can be
  // chosen.
  await button(page, 'Nikon SDK').dblclick();
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /Apple RAW/ })
    .click();
  await sidebar(page).getByText('CIRAWFilter · RAW8 Fallback').waitFor();
  await toggleSection(page, 'Apple RAW');
  expect(await slider(page, 'Luminance NR (unsupported on this macOS)').isDisabled()).toBe(true);
  expect(await slider(page, 'Micro Contrast').count()).toBe(0);
  await slider(page, 'Shadow Boost').fill('150');
  // 150 percent reaches the program as 1.5, and without a press on Apply.
  await expect.poll(() => wasAskedFor(/"boostShadowAmount":1\.5/)).toBe(true);
  await button(page, 'Apple RAW Reset').click();
  // After a reset the value is left to the engine again, and the slider says Auto instead of a
  // number.
  expect(await slider(page, 'Shadow Boost').getAttribute('aria-valuetext')).toBe('Auto');
});

const RAW_FILE = moreSampleMedia('whole-raw', 'nikon-d2h.nef');

it.skipIf(!existsSync(RAW_FILE))('sets lens, camera match and LibRaw options of a RAW file', async () => {
  using folder = photoFolder();
  // The test works on a copy, so the sample itself is never the file being edited.
  copyFileSync(RAW_FILE, folder.file('a.nef'));
  await using running = await launchWithFolder(folder.path);
  const { page } = running;
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await openEditor(page, 'a.nef');

  await button(page, 'Lensfun').click();
  const opener = sidebar(page).locator('[data-section="lensProfile"] button[popovertarget]').first();
  const list = page.getByRole('dialog', { name: 'Profile' });
  // The list is opened, closed with Escape and opened again before anything is chosen, so it has
  // to work a second time too.
  await opener.click();
  await list.getByRole('button').last().waitFor();
  await page.keyboard.press('Escape');
  await list.waitFor({ state: 'hidden' });
  await opener.click();
  // A choice takes two clicks: the list is still open after the first and hides after the second.
  await list.getByRole('button').last().click();
  await list.getByRole('button').last().click();
  await list.waitFor({ state: 'hidden' });

  const mode = sidebar(page).getByLabel('Camera Match');
  await slider(page, 'Amount').fill('30');
  // Switching off and back to follow discards the 30. The slider shows 100, but null is stored,
  // since no amount has been set for this mode.
  await mode.selectOption('off');
  await mode.selectOption('follow');
  expect(await slider(page, 'Amount').inputValue()).toBe('100');
  await toggleSection(page, 'LibRaw');
  await sidebar(page).getByLabel('Highlight Recovery').selectOption('rebuild-7');

  await save(page);
  expect(await storedEdit(page, folder.file('a.nef'))).toMatchObject({
    lensfunCandidateKeyOverride: expect.any(String),
    librawDistortionMode: 'lensfun',
    librawHighlightMode: 'rebuild-7',
    cameraMatchAmount: null,
  });
});
