// For tests of the viewer and the editor: a library of small photographs, and ways to open them.
import { mkdtempSync, rmSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { Locator, Page } from 'playwright-core';
import sharp from 'sharp';
import { type Launch, type Launched, launchApplication } from './launchApplication.ts';
import { bytes, data, long, segment, short, text, tiffWriter, uint } from './madeUpFiles.ts';

/** A new folder, which is removed with `using`. */
export function photoFolder() {
  const folder = mkdtempSync(path.join(tmpdir(), 'kivoma-photos-'));
  return {
    path: folder,
    file: (name: string) => path.join(folder, name),
    [Symbol.dispose]: () => rmSync(folder, { recursive: true, force: true, maxRetries: 10 }),
  };
}

/** Where the white subject of a photograph lies, in fractions of its stored pixels. No turn or mirror leaves it there. */
export const SUBJECT = { x: 0.7, y: 0.2 };

interface Photo {
  /** Of the stored pixels. */
  width?: number;
  height?: number;
  orientation?: number;
  background?: string;
}

/** A JPEG of one colour with a white square, on which the camera has focused. */
export async function writePhoto(filePath: string, photo: Photo = {}): Promise<void> {
  const { width = 600, height = 400, orientation = 1, background = '#406080' } = photo;
  const [x, y] = [Math.round(SUBJECT.x * width), Math.round(SUBJECT.y * height)];
  const half = Math.round(width / 40);
  const subject = {
    create: { width: 2 * half, height: 2 * half, channels: 3, background: 'white' },
  } as const;
  const jpeg = await sharp({ create: { width, height, channels: 3, background } })
    .composite([{ input: subject, left: x - half, top: y - half }])
    .jpeg()
    .toBuffer();
  const exif = segment(0xe1, 'Exif\0\0', exifOf(orientation, [width, height, x, y]));
  await writeFile(filePath, bytes(jpeg.subarray(0, 2), exif, jpeg.subarray(2)));
}

/** With a maker note as Sony writes it, which has the simplest focus point. */
function exifOf(orientation: number, focusLocation: number[]): Buffer {
  const tiff = tiffWriter('MM');
  const location = tiff.add(bytes(...focusLocation.map((value) => uint(value, 2))));
  const entry = bytes(uint(0x2027, 2), uint(3, 2), uint(4, 4), uint(location, 4));
  const photo = tiff.directory([data(0x927c, bytes('SONY DSC \0\0\0', uint(1, 2), entry, uint(0, 4)))]);
  return tiff.file(
    tiff.directory([text(271, 'SONY'), text(272, 'ILCE-1'), short(274, orientation), long(0x8769, photo)]),
  );
}

/** Starts the application with the folder as its library. Stills open fitted. */
export async function launchWithFolder(folder: string, launch: Launch = {}): Promise<Launched> {
  const running = await launchApplication(launch);
  await running.answerDialogs([folder]);
  await running.page.getByRole('button', { name: '+ Add Folder' }).click();
  await running.page.locator('article').first().waitFor();
  await setStore(running.page, { initialPreviewZoomMode: 'fixed' });
  return running;
}

/** For values that JSON can hold. */
export async function setStore(page: Page, values: object): Promise<void> {
  await page.evaluate(`__kivoFileStore.setState(${JSON.stringify(values)})`);
}

export const card = (page: Page, name: string) => page.locator('article', { hasText: name });

export const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/** The large picture of the file, which is there once it is drawn. */
export const shownPicture = (page: Page, name: string) =>
  page.locator(`[data-picture][aria-label="${name}"]`);

export async function openViewer(page: Page, name: string): Promise<void> {
  await card(page, name).dblclick();
  await shownPicture(page, name).waitFor();
}

export async function centreOf(element: Locator): Promise<{ x: number; y: number }> {
  const box = await element.boundingBox();
  if (!box) throw new Error(`${element} is not shown`);
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 };
}

/** Red, green and blue as the window shows them at a place. */
export async function colorAt(page: Page, { x, y }: { x: number; y: number }): Promise<number[]> {
  const pixel = await page.screenshot({ clip: { x: Math.round(x), y: Math.round(y), width: 1, height: 1 } });
  return [...(await sharp(pixel).raw().toBuffer()).subarray(0, 3)];
}
