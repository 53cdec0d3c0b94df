// Takes the pictures in docs/ anew: node scripts/screenshots.ts
// They show an example library. Its photographs are drawn here, so that the project holds nobody's pictures.
import { mkdir, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { editorReady, pressKeys } from '../tests/support/editor.ts';
import { type Launched, launchApplication } from '../tests/support/launchApplication.ts';
import { launchPhones } from '../tests/support/phone.ts';
import { startRemoteServer } from '../tests/support/remoteServer.ts';
import { openViewer, setStore } from '../tests/support/viewer.ts';
import { buildWhenChanged } from './build.ts';

const docs = path.resolve(import.meta.dirname, '../docs');

/** The colours of an hour: the sky from above to the horizon, what the sun reaches, what is far and what is near. */
interface Light {
  /**
   * Needs at least two colours, which are spread evenly over the height. The last one also colours
   * the mist.
   */
  sky: readonly string[];
  /**
   * Colours the clouds, the glow of the sun and the tops of snowy mountains.
   */
  lit: string;
  /**
   * Hills and firs take a mixture of this and `near`, according to their nearness.
   */
  far: string;
  near: string;
}

/**
 * Colours must be "#" and six digits, since `mixed` cuts them at fixed places. These constants
 * stand above the library because it draws with them while it is being built.
 */
const blueHour = { sky: ['#16254a', '#5b5f93', '#e6a98c'], lit: '#a99bb8', far: '#5a5a86', near: '#141c38' };
const sunrise = { sky: ['#35507c', '#c98f8f', '#f7cf9c'], lit: '#f6beb0', far: '#8d7f98', near: '#33344f' };
/**
 * The repeated colour keeps the lower half of the sky even.
 */
const morning = { sky: ['#7fa3c4', '#f2d9bd', '#f2d9bd'], lit: '#fff0dc', far: '#b3bcc6', near: '#2d4350' };
const noon = { sky: ['#2f66a8', '#9cc4e6', '#dcebf5'], lit: '#ffffff', far: '#8fa6c4', near: '#1f3a40' };
const grey = { sky: ['#8d989f', '#c3c9cb', '#dfe2e1'], lit: '#eceeed', far: '#b4bec0', near: '#2d3e42' };
const golden = { sky: ['#c98a4d', '#f3c170', '#fbe3a8'], lit: '#ffe4ae', far: '#d3a062', near: '#4f3420' };
const sunset = { sky: ['#3b3a6b', '#b5567a', '#f49a6c'], lit: '#ff9f86', far: '#a5607e', near: '#241c38' };
/**
 * Stars come out for this very object: `stars` compares by identity, so a copy of it would have
 * none.
 */
const night = { sky: ['#0b1530', '#22406b', '#5c7ca0'], lit: '#8fa8cc', far: '#2c476d', near: '#0a1424' };

/** `keys` are pressed to give the photo its stars, labels and tags. */
type Photo = readonly [time: string, focalLength: number, shutter: string, keys: string, picture: string];

interface Day {
  /**
   * With colons, as EXIF writes dates; the time of the photo is appended.
   */
  date: string;
  /**
   * Degrees, minutes and seconds as EXIF fractions: 41/1 46/1 0/1 is 41° 46' 0".
   */
  position: { GPSLatitude: string; GPSLongitude: string };
  photos: readonly Photo[];
}

/**
 * The order counts. Photos are numbered through both folders, 4181 to 4192 and 4193 to 4204, and
 * the steps below pick them by number: 4182 to 4184 are the burst. An added photo shifts those
 * after it and changes the total that takeScreenshots waits for.
 */
const library: Record<string, Day> = {
  'Hakodate Bay': {
    date: '2025:10:24',
    position: { GPSLatitude: '41/1 46/1 0/1', GPSLongitude: '140/1 42/1 0/1' },
    photos: [
      ['05:21:40', 24, '1/4', '', sea(blueHour, 1)],
      ['05:58:12', 85, '1/250', '5 Control+1', sea(sunrise, 2) + birds(60)],
      ['05:58:12', 85, '1/250', '', sea(sunrise, 2) + birds(80)],
      ['05:58:13', 85, '1/250', '', sea(sunrise, 2) + birds(100)],
      ['07:14:05', 180, '1/320', '4 E', ranges(morning, 3)],
      ['09:32:51', 35, '1/400', '', sea(grey, 4)],
      ['11:06:18', 70, '1/500', '3', lake(morning, 23)],
      ['15:47:33', 200, '1/640', '4 W', sea(golden, 6)],
      ['16:12:20', 120, '1/320', '', ranges(golden, 7)],
      ['16:41:09', 50, '1/60', '5 Control+2', ranges(sunset, 8)],
      ['17:12:46', 85, '2/1', '3 R', town(sunset, 9)],
      ['18:25:02', 70, '8/1', '', town(night, 10)],
    ],
  },
  'Daisetsuzan, First Snow': {
    date: '2025:10:25',
    position: { GPSLatitude: '43/1 40/1 0/1', GPSLongitude: '142/1 51/1 0/1' },
    photos: [
      ['05:34:27', 35, '4/1', '2', woods(blueHour, 11)],
      ['06:02:14', 120, '1/60', '5 E Control+1 Control+2', lake(sunrise, 12)],
      ['06:40:51', 70, '1/60', '4', woods(grey, 13)],
      ['07:43:58', 35, '1/500', '', summit(noon, 14)],
      ['08:55:30', 50, '1/250', '4 W Control+2', autumn(morning, 15)],
      ['10:18:22', 320, '1/500', '3', summit(noon, 16)],
      ['12:02:44', 24, '1/320', '', lake(noon, 17)],
      ['13:36:10', 85, '1/125', '', autumn(grey, 18)],
      ['15:08:37', 35, '1/160', '4', autumn(golden, 19)],
      ['15:51:05', 400, '1/200', '5 T', summit(sunset, 20)],
      ['16:17:49', 120, '1/30', '', lake(sunset, 21)],
      ['17:35:20', 24, '15/1', '4 R', summit(night, 22)],
    ],
  },
};

const folder = await mkdtemp(path.join(tmpdir(), 'Photos-'));
// The folder goes even when a step fails. The application is closed before that, since `await
// using` ends with the try block and not after `finally`.
try {
  // The three don't depend on each other, but the application needs the build and the photos
  // before it starts.
  await Promise.all([buildWhenChanged(), mkdir(docs, { recursive: true }), takePhotos()]);
  // A fixed time zone and language keep the times and texts in the pictures independent of the
  // machine.
  await using running = await launchApplication({ env: { TZ: 'UTC', LANG: 'en_GB.UTF-8' } });
  await takeScreenshots(running);
} finally {
  await rm(folder, { recursive: true });
}

async function takeScreenshots(running: Launched): Promise<void> {
  const { page } = running;
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.emulateMedia({ colorScheme: 'dark' });
  // The answer must be ready before the click that asks for folders.
  await running.answerDialogs(Object.keys(library).map((name) => path.join(folder, name)));
  await button(page, '+ Add Folder').click();
  // All 24 photos must have been read before the marking begins. The number has to match the
  // library.
  await page.getByText('Meta 24/24').waitFor();
  // The tags have to exist before markPhotos presses the keys that assign them.
  await addTags(running, 'WEB', 'PRT');
  await markPhotos(page);
  // Comes after the marking, which counts on one step to the right for each photo.
  await stackBurst(page);

  await page.keyboard.press('Control+-');
  await card(page, 4185).click();
  await save(page, 'main-window.png');

  await saveViewerAndEditor(page);
  // The viewer and the editor were at another photo, so this one is selected again for the dialog.
  await card(page, 4185).click();

  await running.clickMenuItem('edit-capture-time');
  await save(page, 'capture-time.png');
  await page.keyboard.press('Escape');

  // The pictures of the desktop from here on show the light scheme.
  await page.emulateMedia({ colorScheme: 'light' });
  await button(page, 'Filters & Thumbnails').click();
  await save(page, 'filters.png');

  // The language is saved first, and the reload makes the page start with it. It comes last on the
  // desktop because the steps above find buttons by their English names.
  await page.evaluate(() => Reflect.get(globalThis, 'vexaAPI').saveUiState({ uiLanguage: 'ja' }));
  await page.reload();
  await page.getByRole('treeitem', { name: 'Daisetsuzan' }).click();
  await card(page, 4194).click();
  await save(page, 'japanese.png');

  await savePhoneScreens(page);
}

/** As JPEGs: with one large photograph, a PNG is several times the size. */
async function saveViewerAndEditor(page: Page): Promise<void> {
  // Set before the viewer opens, as it concerns the zoom to begin with.
  await setStore(page, { initialPreviewZoomMode: 'fixed' });
  await openViewer(page, 'DSC_4190.JPG');
  await save(page, 'viewer.jpg');

  await page.keyboard.press('Control+e');
  // Keys pressed before the editor has its photo could be lost.
  await editorReady(page, 'DSC_4190.JPG');
  // A little more exposure, brightness and contrast.
  await pressKeys(page, 'z', 'd', 'd', 'z', 'Shift+D', 'z', 'z', 'Shift+D', 'Shift+D', 'Escape');
  await save(page, 'editor.jpg');
  // Goes back to the thumbnails, where the caller looks for a card.
  await button(page, 'Thumbnails').click();
}

/** The library, a photo and its edit, side by side. */
async function savePhoneScreens(desktop: Page): Promise<void> {
  await using phones = await launchPhones();
  // This `button` hides the function of the same name below and belongs to the phone's page.
  const { page, drag, button } = await phones.open((await startRemoteServer(desktop)).url);
  const screens: Buffer[] = [];
  const shoot = async () => {
    await page.waitForTimeout(2000);
    // One pixel of the picture per CSS pixel, however dense the phone's screen is.
    screens.push(await page.screenshot({ scale: 'css' }));
  };
  await shoot();
  await page.locator('.card', { hasText: 'DSC_4194' }).tap();
  await button('EXIF').tap();
  await shoot();
  // The second tap closes what the first one opened, so that it doesn't cover the edit.
  await button('EXIF').tap();
  await button('Edit').tap();
  await drag(page.getByRole('slider', { name: 'Light', exact: true }), 10, 0);
  await drag(page.getByRole('slider', { name: 'High' }), -40, 0);
  await drag(page.getByRole('slider', { name: 'Contrast' }), 20, 0);
  await shoot();
  // As many columns as screens gives a single row, with gaps of 12 pixels.
  await sharp(screens, { join: { across: screens.length, shim: 12, background: '#343437' } })
    .png({ palette: true })
    .toFile(path.join(docs, 'phone.png'));
}

function button(page: Page, name: string) {
  // Without `exact`, Playwright also accepts parts of names: "Add" would find "+ Add Folder" too.
  return page.getByRole('button', { name, exact: true });
}

function card(page: Page, number: number) {
  // Matches part of the card's text. That is unambiguous as long as all numbers have four digits.
  return page.locator('article', { hasText: `DSC_${number}` });
}

async function addTags({ app, page }: Launched, ...codes: string[]): Promise<void> {
  // The function runs in Electron's main process, so it can't use variables from here. It searches
  // one level below the menu bar; if the label isn't found, nothing opens and the next click waits
  // in vain.
  await app.evaluate(({ Menu }) => {
    const items = Menu.getApplicationMenu()?.items.flatMap(({ submenu }) => submenu?.items ?? []);
    items?.find(({ label }) => label === 'Custom Tags...')?.click();
  });
  await button(page, 'Enable C.TAG').click();
  await button(page, 'Tag Settings').click();
  for (const code of codes) {
    await button(page, 'Add').last().click();
    // Types into whatever has the focus, so it relies on "Add" placing the cursor in the new
    // field.
    await page.keyboard.type(code);
  }
  await button(page, 'Save').click();
  // Two buttons bear this name at first, and Playwright refuses to click when several match. Once
  // the last is gone, the other can be named plainly.
  await button(page, 'Close').last().click();
  await button(page, 'Close').click();
}

async function markPhotos(page: Page): Promise<void> {
  // Starts at the first photo. From there the library's order must be the order on the screen, or
  // the marks land on the wrong photos.
  await card(page, 4181).click();
  for (const [, , , keys] of Object.values(library).flatMap(({ photos }) => photos)) {
    // Splitting an empty text gives one empty key, which is filtered out; "5 Control+1" gives two.
    for (const key of keys.split(' ').filter(Boolean)) await page.keyboard.press(key);
    // Also moves on from photos without keys, to stay in step.
    await page.keyboard.press('ArrowRight');
  }
}

async function stackBurst(page: Page): Promise<void> {
  await card(page, 4182).click();
  // Shift extends the selection from 4182 over 4183 to 4184, and the menu opened on one of them
  // then acts on all three.
  await card(page, 4184).click({ modifiers: ['Shift'] });
  await card(page, 4182).click({ button: 'right' });
  await page.getByText('Stack Selected').click();
  await card(page, 4182).getByRole('button', { name: 'Collapse stack' }).click();
}

async function save(page: Page, name: string): Promise<void> {
  // Moves the pointer away, so that nothing is shown as hovered.
  await page.mouse.move(0, 0);
  // Thumbnails come, and what moves comes to rest.
  await page.waitForTimeout(1500);
  const screen = sharp(await page.screenshot());
  // The ending of the name decides the format. As a JPEG, full colour resolution keeps the edges
  // of coloured text sharp.
  const encoded = name.endsWith('.jpg')
    ? screen.jpeg({ quality: 92, chromaSubsampling: '4:4:4' })
    : screen.png({ compressionLevel: 9, adaptiveFiltering: true });
  await encoded.toFile(path.join(docs, name));
}

async function takePhotos(): Promise<void> {
  // Raised before use, so the first photo is 4181.
  let number = 4180;
  for (const [name, { date, position, photos }] of Object.entries(library)) {
    await mkdir(path.join(folder, name));
    // The photos of a folder are made at the same time. Their numbers still follow the list,
    // because each callback raises the counter before its first await.
    const taken = photos.map(async ([time, focalLength, shutter, , picture]) => {
      const file = path.join(folder, name, `DSC_${++number}.JPG`);
      // The lens follows from the focal length, so that both agree: 120 mm still gets the
      // 24-120mm, 180 mm the 100-400mm. Numbers are written as fractions, as EXIF holds them.
      const shot = {
        DateTimeOriginal: `${date} ${time}`,
        LensModel: focalLength > 120 ? 'NIKKOR Z 100-400mm f/4.5-5.6 VR S' : 'NIKKOR Z 24-120mm f/4 S',
        FocalLength: `${focalLength}/1`,
        ExposureTime: shutter,
        FNumber: '8/1',
        ISOSpeedRatings: '100',
      };
      // Enlarges 828 x 552 to 6192 x 4128. Both are 3:2, so nothing is cropped.
      await sharp(await drawn(picture))
        .resize(6192, 4128)
        .withExif({
          IFD0: { Make: 'NIKON CORPORATION', Model: 'NIKON Z 8' },
          IFD2: shot,
          IFD3: { GPSLatitudeRef: 'N', GPSLongitudeRef: 'E', ...position },
        })
        .jpeg({ quality: 100 })
        .toFile(file);
    });
    // Ends one folder before the next begins, which keeps the numbers of the folders apart.
    await Promise.all(taken);
  }
}

/** Small, since filters would take minutes at the size of a photograph. They leave the edges unfinished. */
function drawn(picture: string): Promise<Buffer> {
  // Three pixels for one unit of the view. The cut below takes 36 pixels off the left and right
  // and 24 off the top and bottom, which leaves 828 x 552.
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="900" height="600" viewBox="0 0 300 200">${picture}</svg>`;
  return sharp(Buffer.from(svg)).extract({ left: 36, top: 24, width: 828, height: 552 }).png().toBuffer();
}

// The landscapes, in a view of 300 x 200. Each number gives another one.

function sea(light: Light, number: number): string {
  // The sun stands between 60 and 240 across, and the low hills drawn after it cover the foot of
  // its glow.
  const sun = sunAt(60 + chance(number) * 180, 100, light);
  return inWater(118, light, sky(light) + clouds(light, number) + sun + hills(117, 5, light, 0.2, number));
}

function lake(light: Light, number: number): string {
  // The shore reaches below the waterline at 128, so no gap opens between land and water.
  const shore = wooded(hills(122, 6, light, 0.6, number), number);
  return inWater(128, light, sky(light) + clouds(light, number) + snowy(92, 24, light, number) + shore);
}

function town(light: Light, number: number): string {
  // The houses stand exactly on the waterline, so their mirror image joins them.
  return inWater(
    140,
    light,
    sky(light) + stars(light) + hills(130, 10, light, 0.4, number) + houses(140, light),
  );
}

function ranges(light: Light, number: number): string {
  // Four ridges from back to front, at 98, 123, 148 and 173. Their nearness grows from 0 to 1, and
  // the ninths give each its own shape.
  const all = [0, 1, 2, 3].map((near) => hills(98 + near * 25, 12, light, near / 3, number + near / 9));
  return sky(light) + clouds(light, number) + sunAt(50 + chance(number) * 200, 62, light) + all.join('');
}

function summit(light: Light, number: number): string {
  // What comes later covers what came before: the firs stand in front of the mountain, and the
  // mountain hides the lower stars.
  return (
    sky(light) +
    stars(light) +
    clouds(light, number) +
    snowy(105, 34, light, number) +
    firs(178, 22, light, 1)
  );
}

function autumn(light: Light, number: number): string {
  // Only the wooded slopes turn orange and brown. The distant hills and the firs keep the colours
  // of the hour.
  const colours = { ...light, far: '#e3963f', near: '#a8521f' };
  const far = wooded(hills(122, 13, colours, 0, number), 1);
  // Another number than the far slope has, for the shape as well as for the filter, whose id is
  // made from it.
  const near = wooded(hills(174, 12, colours, 1, number + 0.5), 2);
  return (
    sky(light) +
    clouds(light, number) +
    hills(88, 14, light, 0.1, number) +
    far +
    firs(156, 18, light, 0.8) +
    near
  );
}

function woods(light: Light, number: number): string {
  // The rows stand at 118, 160 and 202 with sizes of 38, 56 and 74, so the nearest is the largest
  // and darkest and its ground lies below the view.
  const rows = [0, 1, 2].map((near) => firs(118 + near * 42, 38 + near * 18, light, near / 2, number));
  // As the separator, the mist falls between the rows and not in front of the nearest.
  return sky(light) + rows.join(mist(light));
}

// The parts of the landscapes.

function sky({ sky }: Light): string {
  return painted(sky, '<rect width="300" height="200"/>');
}

function clouds({ lit }: Light, number: number): string {
  // The noise changes five times faster downwards than across, which gives flat, wide clouds. Its
  // red value becomes opacity as 3 x red - 1.4: nothing below 0.47, full from 0.8. The mask fades
  // them out between 60 and 120.
  return `
    <filter id="clouds" x="0" y="0" width="1" height="1">
      <feTurbulence type="fractalNoise" baseFrequency=".007 .035" numOctaves="5" seed="${number}"/>
      <feColorMatrix values="0 0 0 0 0  0 0 0 0 0  0 0 0 0 0  3 0 0 0 -1.4" result="shapes"/>
      <feFlood flood-color="${lit}"/>
      <feComposite in2="shapes" operator="in"/>
    </filter>
    <linearGradient id="thinner" x2="0" y2="1"><stop offset=".5" stop-color="#fff"/><stop offset="1"/></linearGradient>
    <mask id="high"><rect width="300" height="120" fill="url(#thinner)"/></mask>
    <g mask="url(#high)"><rect width="300" height="120" filter="url(#clouds)"/></g>`;
}

function sunAt(x: number, y: number, { lit }: Light): string {
  return `${glow('sun', lit)}<circle cx="${x}" cy="${y}" r="50" fill="url(#sun)"/><circle cx="${x}" cy="${y}" r="4.5" fill="#fffaf0"/>`;
}

function mist({ sky }: Light): string {
  return `${glow('mist', sky.at(-1))}<ellipse cx="150" cy="140" rx="260" ry="45" fill="url(#mist)"/>`;
}

function glow(id: string, colour: string | undefined): string {
  // The stops lie at 0, 0.4 and 0.8. The glow is gone before the edge of its shape, so no outline
  // shows.
  const stops = [0.8, 0.25, 0].map(
    (opacity, place) => `<stop offset="${place * 0.4}" stop-color="${colour}" stop-opacity="${opacity}"/>`,
  );
  return `<radialGradient id="${id}">${stops.join('')}</radialGradient>`;
}

function stars(light: Light): string {
  if (light !== night) return '';
  return times(200, (star) => {
    // The fourth power keeps most stars small: a chance of 0.5 gives a radius of 0.18, while the
    // largest come near 0.65.
    const [x, y, size] = [chance(star) * 300, chance(star + 0.5) * 140, 0.15 + chance(star + 0.2) ** 4 * 0.5];
    // Fades towards the horizon, from 1 at the top to 0.125 at a height of 140.
    return `<circle cx="${x}" cy="${y}" r="${size}" fill="#fff" opacity="${1 - y / 160}"/>`;
  });
}

function birds(x: number): string {
  return times(7, (bird) => {
    // The birds keep their places in the flock, as chance repeats itself. A larger x moves them
    // all right and up: from 60 to 80 they rise by 2.5.
    const place = `${x + chance(bird) * 60} ${55 + chance(bird + 0.5) * 30 - x / 8}`;
    return `<path d="M${place}q2 -2 3 0q1 -2 3 0" fill="none" stroke="#2b2f4a" stroke-width=".6"/>`;
  });
}

function hills(y: number, height: number, { far, near }: Light, nearness: number, number: number): string {
  // Nearness 0 gives the far colour and 1 the near one. Towards the foot the slope fades back to
  // the far colour, like haze.
  const colour = mixed(far, near, nearness);
  return painted(
    [colour, mixed(colour, far, 0.4)],
    land(y, height, number, (wave) => wave),
  );
}

function snowy(y: number, height: number, { lit, far }: Light, number: number): string {
  // Folds the wave so that it peaks sharply where it crosses zero: 0 becomes 1, and both 1 and -1
  // become -1.
  const peaks = land(y, height, number, (wave) => 1 - 2 * Math.abs(wave));
  return rough(painted([lit, far], peaks), 0.03, 5, number);
}

function wooded(slope: string, number: number): string {
  return rough(slope, 0.16, 3, number);
}

/** Waves upon waves, each half as high as the one before. */
function land(y: number, height: number, number: number, form: (wave: number) => number): string {
  // The eight waves add up to almost 2, so land can rise to nearly twice `height` above y.
  const heightAt = (x: number) =>
    [0, 1, 2, 3, 4, 5, 6, 7].reduce((sum, octave) => {
      // A factor of 1.93 instead of 2 keeps the waves from falling into step. Chance shifts each
      // wave sideways, which makes one number's land differ from another's.
      const wave = Math.sin(x * 0.018 * 1.93 ** octave + chance(number + octave) * 40);
      return sum + form(wave) * 0.5 ** octave;
    }, 0);
  // 301 points reach from 0 to 300, both edges included. Heights are subtracted because y grows
  // downwards in SVG.
  return `<path d="M0 200${times(301, (x) => `L${x} ${y - height * heightAt(x)}`)}V200"/>`;
}

/** Gives a shape a rough surface, lit from the left. */
function rough(shape: string, fineness: number, depth: number, number: number): string {
  // Two shapes with equal fineness and number share this id, so they need the same depth as well.
  const id = `rough${fineness}${number}`;
  // The noise serves as relief for the lamp. Its light is cut to the outline of the shape and
  // multiplied with the colours, so it can darken them but not brighten them.
  return `
    <filter id="${id}" x="0" y="0" width="1" height="1" color-interpolation-filters="sRGB">
      <feTurbulence type="fractalNoise" baseFrequency="${fineness} ${fineness * 1.5}" numOctaves="5" seed="${number}"/>
      <feDiffuseLighting surfaceScale="${depth}" diffuseConstant="1.4">
        <feDistantLight azimuth="200" elevation="45"/>
      </feDiffuseLighting>
      <feComposite in2="SourceAlpha" operator="in" result="light"/>
      <feBlend in="SourceGraphic" in2="light" mode="multiply"/>
    </filter>
    <g filter="url(#${id})">${shape}</g>`;
}

function firs(y: number, size: number, { far, near }: Light, nearness: number, number = 0): string {
  // Smaller trees stand closer: a size of 18 gives 61 of them, 74 gives 15.
  const count = Math.round(1100 / size);
  const trees = times(count, (tree) => {
    // Each tree is shifted within its own share of the width, which looks irregular without
    // leaving large gaps.
    const x = ((tree + chance(number + y + tree)) * 300) / count;
    // A tree is eight steps high. At size 18 a step measures 1 to 3 units, so the heights run from
    // 8 to 24.
    const step = (size * (0.5 + chance(number + y + tree + 0.3))) / 9;
    // Each branch goes out by 0.42 and back by 0.22 of a step. Eight of them end 1.6 steps from
    // the trunk, which is where the right side begins its way back to the tip.
    const left = `l${-step * 0.42} ${step}h${step * 0.22}`.repeat(8);
    const right = `h${step * 0.22}l${-step * 0.42} ${-step}`.repeat(8);
    // Goes one unit below the ground line, so that tree and ground overlap without a seam.
    return `M${x} ${y - step * 8}${left}V${y + 1}H${x + step * 1.6}V${y}${right}`;
  });
  return `<path d="M0 ${y}V200H300V${y}Z${trees}" fill="${mixed(far, near, nearness)}"/>`;
}

function houses(y: number, { near }: Light): string {
  return times(34, (house) => {
    // Houses begin every 9 units and are 6 to 11 wide, so some overlap and others leave a gap. The
    // cube keeps most of them low: a chance of 0.5 gives a height of 7.75.
    const [x, width, height] = [house * 9, 6 + chance(house) * 5, 4 + chance(house + 0.4) ** 3 * 30];
    const windows = times(Math.round(height / 2), (window) => {
      // Keeps a margin of one unit at the sides, so a window of 0.8 doesn't stick out.
      const across = x + 1 + chance(house + window * 0.37) * (width - 2);
      const up = y - 1 - chance(house + window * 0.73) * (height - 2);
      return `<rect x="${across}" y="${up}" width=".8" height=".8" fill="#ffd58a"/>`;
    });
    return `<rect x="${x}" y="${y - height}" width="${width}" height="${height}" fill="${near}"/>${windows}`;
  });
}

/** From a height down there is water, which mirrors all that is above. */
function inWater(y: number, { near }: Light, above: string): string {
  // The mirror turns a height h into 2y - h: with water from 118, what stands at 108 appears at
  // 128. The plain `near` surface beneath hides the original there and fills holes that the
  // ripples tear. The ids are fixed, so a picture can hold one water.
  return `
    <filter id="ripples" x="0" y="0" width="1" height="1">
      <feGaussianBlur stdDeviation=".3 2.5" result="soft"/>
      <feTurbulence type="fractalNoise" baseFrequency=".015 .25" numOctaves="4" result="waves"/>
      <feDisplacementMap in="soft" in2="waves" scale="14" xChannelSelector="R" yChannelSelector="G"/>
    </filter>
    <clipPath id="water"><rect y="${y}" width="300" height="200"/></clipPath>
    <g id="above">${above}</g>
    <g clip-path="url(#water)">
      <rect width="300" height="200" fill="${near}"/>
      <g filter="url(#ripples)"><use href="#above" transform="matrix(1 0 0 -1 0 ${2 * y})"/></g>
      <rect width="300" height="200" fill="${near}" opacity=".3"/>
    </g>`;
}

/** In colours that change from top to bottom. */
function painted(colours: readonly string[], shape: string): string {
  // Made from the colours, so equal ids mean equal gradients, and a repeated definition does no
  // harm.
  const id = colours.join('').replaceAll('#', 'c');
  // Three colours lie at 0, 0.5 and 1. A single colour would divide by zero.
  const stops = colours.map(
    (colour, place) => `<stop offset="${place / (colours.length - 1)}" stop-color="${colour}"/>`,
  );
  return `<linearGradient id="${id}" x2="0" y2="1">${stops.join('')}</linearGradient><g fill="url(#${id})">${shape}</g>`;
}

function mixed(one: string, other: string, share: number): string {
  // Reads the two digits each of red, green and blue. From #000000 to #ffffff, a share of 0.2
  // gives 51 for all three, thus #333333.
  const parts = [1, 3, 5].map((at) => {
    const [from = 0, to = 0] = [one, other].map((colour) => Number.parseInt(colour.slice(at, at + 2), 16));
    return Math.round(from + (to - from) * share);
  });
  // A buffer writes two digits per byte, so 5 becomes 05 and the colour keeps its length.
  return `#${Buffer.from(parts).toString('hex')}`;
}

function times(count: number, draw: (each: number) => string): string {
  return Array.from({ length: count }, (_, each) => draw(each)).join('');
}

/** From 0 to 1, always the same for a number. */
function chance(number: number): number {
  // The broken part of a large, steep sine looks random. Rounding down also brings negative values
  // into the range: -0.3 becomes 0.7. For the number 0 the result is 0.
  const value = Math.sin(number * 127.1) * 43758.5453;
  return value - Math.floor(value);
}
