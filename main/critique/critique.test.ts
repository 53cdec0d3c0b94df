import { existsSync, readdirSync, rmSync } from 'node:fs';
import path from 'node:path';
import sharp from 'sharp';
import { beforeEach, describe, expect, it } from 'vitest';
import { editVariantDisplayPath } from '../../common/edit/editVariant.ts';
import type { PhotoReview } from '../../common/services/photoReview.ts';
import { makeTemporaryFolder } from '../../common/testing/temporaryFolder.ts';
import { stopAIHelper } from '../ai/index.ts';
import { setMacSystem } from '../helperBridge/index.ts';
import { withMac } from '../helperBridge/testing/exampleMac.ts';
import { canUseStandInHelpers, EXAMPLE_CRITIQUE, type Rule } from '../helperBridge/testing/standInHelpers.ts';
import { realProgramSystem, setProgramSystem } from '../programs/index.ts';
import {
  closeLibrary,
  createEditVariant,
  getAllPhotoReviewPaths,
  openLibrary,
  setCachedEntry,
  upsertPersistedFile,
  upsertPhotoReview,
} from '../store/index.ts';
import { listed, seen } from '../store/testing/exampleRecords.ts';
import { setUserDataFolder, userDataFolder } from '../userDataFolder.ts';
import { checkBrimloreConnection, sendToBrimlore } from './brimlore.ts';
import { critiqueFolder } from './critiqueFolder.ts';
import { runCritique } from './runCritique.ts';
import { getBrimloreSettings, setBrimloreSettings } from './settings.ts';
import { checkEligibility } from './sourcePicture.ts';
import { deleteCritique } from './storedCritiques.ts';
import { startBrimloreServer } from './testing/brimloreServer.ts';

it('keeps a token that the system does not give out just now, until another is typed', async () => {
  setUserDataFolder(makeTemporaryFolder());
  openLibrary();
  const written: string[] = [];
  // Reading gives null, as when the system withholds the token; `written` collects what would be
  // stored.
  const token = { read: async () => null, write: async (secret: string) => void written.push(secret) };
  const { enabled, url } = await getBrimloreSettings(token);
  await setBrimloreSettings(token, { enabled: !enabled, url });
  await setBrimloreSettings(token, { enabled, url, token: 'new' });
  // The first save named no token and so must write none: anything written then would replace the
  // token that just couldn't be read.
  expect(written).toEqual(['new']);
  closeLibrary();
});

/**
 * The width names the file, so two photos of the same width in one test would be the same file.
 * With a height of 16, the width is the long edge.
 */
async function writePhoto(width: number, orientation = 1): Promise<string> {
  const filePath = path.join(userDataFolder(), `${width}.jpg`);
  // The orientation is only noted in the metadata; the pixels are not turned.
  await sharp({ create: { width, height: 16, channels: 3, background: 'teal' } })
    .withMetadata({ orientation })
    .toFile(filePath);
  return filePath;
}

const run = (filePath: string) => runCritique({ filePath, variant: 'original', language: 'ja' });

describe.runIf(canUseStandInHelpers)('a critique', () => {
  const mac = withMac(stopAIHelper);
  beforeEach(() => mac.helpers.follow({ command: 'critique-photo', data: EXAMPLE_CRITIQUE }));

  it('needs a long edge of 1024 pixels, and for an edit its picture', async () => {
    // One pixel below the limit and exactly on it.
    const [small, large] = [await writePhoto(1023), await writePhoto(1024)];
    expect(await checkEligibility(small)).toEqual({ eligible: false, reason: 'too-small', longEdge: 1023 });
    expect(await checkEligibility(large)).toEqual({ eligible: true, longEdge: 1024 });
    // A file that can't be read is an answer here, not a rejection.
    expect(await checkEligibility('/outside/the/library.jpg')).toEqual({ eligible: false, reason: 'error' });
    await expect(run(small)).rejects.toThrow('long edge 1023px / required 1024px');
    const runEdited = (editedBuffer: Uint8Array) =>
      runCritique({ filePath: large, variant: 'edited', editedBuffer, language: 'en' });
    // An empty buffer is refused before anything is measured. Nine zero bytes get past that check,
    // but are no JPEG, so the long edge is unknown and shown as "?".
    await expect(runEdited(new Uint8Array())).rejects.toThrow('requires a rendered image buffer');
    await expect(runEdited(new Uint8Array(9))).rejects.toThrow('long edge ?px');
    // The folder is made only when the helper is about to be asked, so its absence shows that all
    // three runs stopped before that.
    expect(existsSync(critiqueFolder())).toBe(false);
  });

  it('of an edit variant judges its file, turned, and is deleted with its pictures', async () => {
    const filePath = await writePhoto(1024, 6);
    upsertPersistedFile(listed(filePath));
    setCachedEntry(seen(filePath));
    const displayPath = editVariantDisplayPath(createEditVariant(filePath).variantId);
    const review = await run(displayPath);
    // The helper gets the path of the photo itself, not the display path of the variant, and the
    // orientation as a parameter.
    expect(mac.helpers.paramsOf('critique-photo')).toMatchObject([
      { originalPath: filePath, orientation: 6, language: 'ja' },
    ]);
    // The record is kept under the display path. The two files are the thumbnail and the card; the
    // input picture is gone by now.
    expect([getAllPhotoReviewPaths(), readdirSync(critiqueFolder()).length]).toEqual([[displayPath], 2]);

    // With the card already gone, deletion must still remove the record and the thumbnail.
    rmSync(review.critiqueCardPath);
    await deleteCritique(displayPath, 'original');
    expect([getAllPhotoReviewPaths(), readdirSync(critiqueFolder())]).toEqual([[], []]);
  });

  it('asks for the helper where the Mac itself would do', async () => {
    setProgramSystem(realProgramSystem);
    await expect(run(await writePhoto(1024))).rejects.toThrow('need the AI helper, which is not installed');
  });

  // Each row has what the helper does, or null for no Mac at all, and the text that the user gets.
  // The helper's own refusal comes through word for word; a crash, or a picture outside the folder
  // of critiques, ends in the general text.
  it.each<[Partial<Rule> | null, string]>([
    [{ acts: 'exits' }, 'could not finish the critique'],
    [{ error: 'No model' }, 'No model'],
    [{ data: { ...EXAMPLE_CRITIQUE, thumbnailPath: '/etc/hosts' } }, 'could not finish the critique'],
    [null, 'Apple Intelligence not available'],
  ])('leaves no record and no input behind after %o', async (rule, failure) => {
    if (rule) mac.helpers.follow({ command: 'critique-photo', ...rule });
    else setMacSystem(null);
    await expect(run(await writePhoto(1024))).rejects.toThrow(failure);
    expect(getAllPhotoReviewPaths()).toEqual([]);
    // The input is written before the helper is started, so even without a Mac there was a file to
    // clean up.
    expect(readdirSync(critiqueFolder()).filter((name) => name.startsWith('_input_'))).toEqual([]);
  });

  async function storedReview(reviewJson = JSON.stringify(EXAMPLE_CRITIQUE)): Promise<PhotoReview> {
    const filePath = await writePhoto(64);
    // Both paths lead to the photo itself. The second begins with the critique folder and leaves
    // it by "..", so a mere comparison of the text would let it through. `path.join` would have
    // resolved the ".." too early.
    const pictures = { thumbnailPath: filePath, critiqueCardPath: `${critiqueFolder()}/../64.jpg` };
    const { imageHash, reviewMarkdown, displaySummary } = EXAMPLE_CRITIQUE;
    const texts = { imageHash, reviewMarkdown, displaySummary, reviewJson };
    return { filePath, variant: 'edited', createdAt: 0, ...texts, ...pictures };
  }

  it('deletes nothing outside its folder, whatever its record names', async () => {
    const review = await storedReview();
    upsertPhotoReview(review);
    await deleteCritique(review.filePath, 'edited');
    expect([getAllPhotoReviewPaths(), existsSync(review.filePath)]).toEqual([[], true]);
  });

  it('leaves its pictures to a copy of the photo that has the same critique', async () => {
    const review = await run(await writePhoto(1024));
    // The copy's record names the same two picture files, so they may go only with the last record
    // that uses them.
    upsertPhotoReview({ ...review, filePath: '/backup/1024.jpg' });
    await deleteCritique(review.filePath, 'original');
    expect(readdirSync(critiqueFolder())).toHaveLength(2);
    await deleteCritique('/backup/1024.jpg', 'original');
    expect(readdirSync(critiqueFolder())).toEqual([]);
  });

  // Without `timeoutMs`, the default of `sendToBrimlore` applies.
  const send = async (url: string, token = 'hush', timeoutMs?: number) =>
    sendToBrimlore(await storedReview(), { enabled: true, url, token }, timeoutMs);

  // An empty body leaves only the status to show. Of 300 characters 200 are shown, and a token
  // that the server quotes is masked.
  it.each([
    [201, '', 'sent', 'Sent to Brimlore'],
    [401, '', 'auth_error', 'Invalid API Token. Please check your settings'],
    [409, '', 'duplicate', 'Already registered in Brimlore'],
    [500, '', 'server_error', 'Brimlore server error: 500'],
    [500, 'x'.repeat(300), 'server_error', `Brimlore error 500: ${'x'.repeat(200)}…`],
    [400, 'Bad token hush', 'server_error', 'Brimlore error 400: Bad token ***'],
  ])('that Brimlore answers with %i is reported so', async (httpStatus, body, status, message) => {
    using server = await startBrimloreServer(httpStatus, body);
    // The two slashes at the end must not show up in the path that the server receives.
    expect(await send(`${server.url}//`)).toEqual({ status, message, httpStatus });
    expect(server.received).toMatchObject([{ url: '/api/kivoma/critique', authorization: 'Bearer hush' }]);
  });

  // Undefined makes `storedReview` use the example critique, whose latitude of 0 must still count
  // as a position. Broken JSON must be sent with the defaults.
  it.each([
    [undefined, { exif: { has_gps: true, latitude: 0 }, technical_facts: { scene_tags: ['beach'] } }],
    ['{broken', { exif: { has_gps: false, lens: null }, technical_facts: { face_count: 0, scene_tags: [] } }],
  ])('is sent with what its record holds', async (reviewJson, payload) => {
    using server = await startBrimloreServer();
    await sendToBrimlore(await storedReview(reviewJson), { enabled: true, url: server.url, token: 'hush' });
    // The record's `createdAt` of 0 gives the first moment of 1970.
    expect(JSON.parse(server.received[0]?.body ?? '')).toMatchObject({
      created_at: '1970-01-01T00:00:00.000Z',
      thumbnail_base64: expect.stringMatching(/^\/9j\//),
      ...payload,
    });
  });

  it('gives up on a Brimlore server that is silent or absent, and never shows the token', async () => {
    // A status of 0 makes this server accept the request and never answer, so the calls get only
    // 20 milliseconds.
    using silent = await startBrimloreServer(0);
    expect(await send(silent.url, 'hush', 20)).toMatchObject({ message: expect.stringContaining('timeout') });
    expect(await checkBrimloreConnection(silent.url, 20)).toMatchObject({ ok: false });
    // A line break is not allowed in a header, so the request fails before it is sent, with an
    // error that may quote the token.
    expect((await send(silent.url, 'hush\nhush')).message).not.toContain('hush');
    // Nothing should listen on this port. The check shows the cause of the network error, while
    // sending turns the same failure into a status of its own.
    expect((await checkBrimloreConnection('http://127.0.0.1:2')).message).toContain('ECONNREFUSED');
    expect(await send('http://127.0.0.1:2')).toMatchObject({ status: 'connection_error' });
  });
});
