/*
 * Plays phones against the server and checks what comes out of it: the answers on the socket, the
 * row in a temporary library and the actions that reach the worker. The desk is played by writing
 * rows with setEditParams and by passing on the news through noteDeskEdit or the push functions.
 * Answers arrive asynchronously, so the tests wait with until or vi.waitFor before they look at
 * the library. With hasQuickWorkers off, a worker advances one step per finish call, which lets a
 * test halt between opening a file and carrying out its edits. Some tests call the rules about
 * newer changes directly, without a socket.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { removePage } from '../../../bridge/main/index.ts';
import { isLegacyDefaultLikeEditRow } from '../../../common/edit/storedEdit.ts';
import {
  deleteEditParams,
  deletePersistedFiles,
  getEditParams,
  getOrganizeDb,
  moveFolder,
  moveRecords,
  openLibrary,
  setEditParams,
  upsertPersistedFiles,
} from '../../store/index.ts';
import { listed } from '../../store/testing/exampleRecords.ts';
import { withTemporaryUserData } from '../../store/testing/temporaryLibrary.ts';
import { connectedPhones } from '../phones.ts';
import { stopRemoteWebServer } from '../server.ts';
import { saveRemoteExportSettings } from '../settings.ts';
import { fileIdOf } from '../testing/examplePhone.ts';
import { withServer } from '../testing/exampleServer.ts';
import { withPhoneEditsToCome } from './commits.ts';
import { noteDeskEdit, pushRemoteParamsFromPc, pushRemotePreviewFromPc } from './desktopEditors.ts';
import { noteStored } from './jobs.ts';
import { CROP, changeBetween, withNewerSliders, withoutOutdated } from './newerChanges.ts';
import { saveWorkerEdits } from './worker.ts';

/**
 * All three are listed in the library before each test, but only EDITED starts with a stored edit.
 * PLAIN and OTHER therefore also show whether a row appears where none should.
 */
const [EDITED, PLAIN, OTHER] = ['/photos/edited.nef', '/photos/plain.nef', '/photos/other.nef'];
const fileId = fileIdOf(EDITED);
/**
 * Holds more than a crop on purpose: the tone curve switch and the brush repair share the same
 * JSON column, so a commit that replaced the column instead of merging into it would lose them and
 * fail the tests.
 */
const CROP_STATE = {
  cropRect: { x: 0, y: 0, w: 0.5, h: 0.5 },
  toneCurveEnabled: true,
  brushRepair: { regions: [] },
};

withTemporaryUserData();
beforeEach(() => {
  openLibrary();
  upsertPersistedFiles([EDITED, PLAIN, OTHER].map((filePath) => listed(filePath)));
  // The key "later" is not a slider that phones are told of, as the edit-state answer below leaves
  // it out. It has to survive each merge into the row all the same.
  setEditParams(EDITED, '{"exposure":1,"later":"kept"}', JSON.stringify(CROP_STATE));
});
const server = withServer();

/**
 * Merges both JSON columns into one flat object, so that a test can compare a whole edit at once.
 * A crop key would win over a slider of the same name, and a file without a row gives null instead
 * of an empty object.
 */
function stored(filePath = EDITED) {
  const row = getEditParams(filePath);
  return row && { ...JSON.parse(row.paramsJson), ...JSON.parse(row.cropJson ?? '{}') };
}
/**
 * Looks at the newest worker alone. Once a worker has been replaced, the list starts again with
 * what the new one was told, and before the first worker starts it is undefined.
 */
const actions = () => server.workers.at(-1)?.controls.map(({ action }) => action);
const exportFiles = (...paths: string[]) =>
  server.ask('/api/export/run', { body: { fileIds: paths.map(fileIdOf) } });

it('answers a selection, ignores what it cannot read, and tells the other phones of a commit', async () => {
  const [phone, other] = [await server.connect(), await server.connect()];
  // Broken JSON, a number, an array, a type that names an inherited object property, and a
  // selection without a file. None of them may end the connection or get an answer, which the
  // exact list of answers below proves.
  for (const text of ['{', '7', '[]', '{"type":"constructor","fileId":"x"}', '{"type":"select-file"}'])
    phone.socket.send(text);
  // Well formed, but made from a path that the library does not list. The answer must be
  // file-not-found, and nothing may be stored for it.
  const unknownId = fileIdOf('/etc/passwd');
  phone.send({ type: 'commit-params', fileId: unknownId, params: { exposure: 2 } });
  phone.send({ type: 'select-file', fileId: 'unknown' });
  phone.send({ type: 'select-file', fileId });
  // Written as text because an object literal with __proto__ would set the prototype, and
  // JSON.stringify would then leave the key out. Of the three values only tint is stored:
  // __proto__ is no slider, and the value of shadows is a string.
  phone.socket.send(
    `{"type":"commit-params","fileId":"${fileId}","seq":9,"params":{"tint":5,"__proto__":{"x":1},"shadows":"7"}}`,
  );

  // The order matters: an unknown selection first gets an empty edit-state and then
  // file-not-found, and a commit is reported as saved before it is reported as queued for the
  // worker. The key "later" does not appear among the params.
  expect(await phone.until('params-commit-queued')).toEqual([
    { type: 'file-not-found', fileId: unknownId },
    { type: 'edit-state', fileId: 'unknown', params: {}, cropJson: null },
    { type: 'file-not-found', fileId: 'unknown' },
    {
      type: 'edit-state',
      fileId,
      params: { exposure: 1, baseRotation90: 0 },
      cropJson: JSON.stringify(CROP_STATE),
    },
    { type: 'params-commit-saved', fileId, seq: 9, reason: 'release', requestedAt: expect.any(Number) },
    { type: 'params-commit-queued', fileId, seq: 9, reason: 'release' },
  ]);
  expect((await other.until('params-updated')).at(-1)).toMatchObject({
    params: { exposure: 1, tint: 5 },
    source: 'remote-web',
  });
  expect(stored()).toEqual({ exposure: 1, later: 'kept', tint: 5, ...CROP_STATE });
  // The commit brought no crop, so the desktop's page is sent none either; a crop in this message
  // could overwrite a newer one there.
  expect(server.pushed.at(-1)?.[1]).not.toHaveProperty('cropJson');
});

it("lays a phone's crop over the stored state, and takes nothing else from it", async () => {
  const phone = await server.connect();
  const cropRect = { x: 0.1, y: 0.1, w: 0.8, h: 0.8 };
  // Only the rectangle and the turn are usable here. Quarter turns wrap around, so 5 is stored as
  // 5 - 4 = 1, while the unknown preset, the tone curve switch and the engine must leave no trace
  // in the row.
  const crop = {
    cropRect,
    baseRotationDelta90: 5,
    cropPreset: 'odd',
    toneCurveEnabled: false,
    engine: 'jpg',
  };
  // baseRotation90 travels among the params but is not stored as a slider, so the expected row
  // does not contain it.
  phone.send({ type: 'commit-params', fileId, params: { baseRotation90: 1 }, crop, reason: 'crop-confirm' });
  await phone.until('params-commit-saved');
  expect(stored()).toEqual({ exposure: 1, later: 'kept', ...CROP_STATE, cropRect, baseRotationDelta90: 1 });
  await vi.waitFor(() => expect(actions()).toEqual(['confirm-crop']));
});

it("goes back to the camera's own crop when a phone or the desk takes a crop away", async () => {
  const sourceCropRect = { x: 0.2, y: 0, w: 0.6, h: 1 };
  const crop = { cropRect: { x: 0.3, y: 0.1, w: 0.4, h: 0.8 }, sourceCropRect };
  // No crop is stored as the full rectangle together with an explicit null for the source, not as
  // missing keys. A merge over the old row would keep its keys if they were merely left out.
  const none = { cropRect: { x: 0, y: 0, w: 1, h: 1 }, sourceCropRect: null };
  setEditParams(EDITED, '{}', JSON.stringify(crop));
  // Taken while the row still holds the crop. Further down, noteDeskEdit needs it to see that the
  // removal took a crop away, because by then the row is gone.
  const before = getEditParams(EDITED);
  const phone = await server.connect();
  phone.send({ type: 'commit-params', fileId, params: {}, reason: 'reset' });
  await phone.until('params-commit-queued');
  expect(stored()).toMatchObject(none);

  phone.send({ type: 'remote-control', fileId, action: 'set-crop-state', crop });
  await vi.waitFor(() => expect(actions()).toContain('set-crop-state'), 15_000);
  deleteEditParams(EDITED);
  // Without isReset the removal goes through giveWayToDesk, so the phone's outstanding edits are
  // weighed against the desk's change instead of being dropped altogether.
  noteDeskEdit(EDITED, { before, edit: null });
  expect(JSON.parse(withPhoneEditsToCome(EDITED, before)?.cropJson ?? 'null')).toMatchObject(none);
});

it('keeps a look at the original out of every edit, and ends it when the phone is gone', async () => {
  const phone = await server.connect();
  const before = getEditParams(EDITED);
  phone.send({
    type: 'remote-control',
    fileId,
    params: { exposure: 0 },
    crop: { cropRect: null },
    reason: 'preview-original',
  });
  phone.send({ type: 'commit-params', fileId, params: {} });
  // These values change nothing about a file without an edit, so PLAIN must still have no row at
  // the end.
  phone.send({ type: 'commit-params', fileId: fileIdOf(PLAIN), params: { exposure: 0, cropSize: 100 } });
  phone.socket.close();
  // Each of the two commits has the worker save, although neither stores anything. The closed
  // socket alone brings the final show-edit; without it the worker would stay on the original.
  await vi.waitFor(
    () => expect(actions()).toEqual(['show-original', 'save-current', 'save-current', 'show-edit']),
    15_000,
  );
  expect([getEditParams(EDITED), getEditParams(PLAIN)]).toEqual([before, null]);
});

it('exports what is stored now, not what an editor once showed', async () => {
  expect((await exportFiles(EDITED)).json.error).toBe('Set Remote export folder on PC first');
  // The settings are tidied when saved: the folder is trimmed, the size is rounded to 5000, and
  // sameName comes back as false although true was asked for.
  const settings = saveRemoteExportSettings({ outputDir: ' /out ', sameName: true, customPx: '5000.4' });
  expect(settings).toMatchObject({ outputDir: '/out', sameName: false, customPx: 5000 });
  // These pushes reach the session and the phones but not the library. If the export or a later
  // commit took its values from the session, exposure 3 would return after the row is deleted.
  pushRemoteParamsFromPc(EDITED, '{"exposure":3}', null);
  pushRemoteParamsFromPc(PLAIN, '{"exposure":0}', '{}');
  deleteEditParams(EDITED);

  // The unlisted path is left out without failing the request, so two of the three files are
  // counted.
  expect((await exportFiles(EDITED, PLAIN, '/nowhere')).json).toEqual({ ok: true, count: 2 });
  expect(server.pushed).toEqual([
    ['export:enqueue-from-secondary', { filePaths: [EDITED, PLAIN], settings }],
  ]);
  const phone = await server.connect();
  phone.send({ type: 'commit-params', fileId, params: { tint: 1 } });
  await phone.until('params-commit-saved');
  // The row is built anew from the commit alone: neither the deleted exposure 1 nor the pushed
  // exposure 3 comes along.
  expect([stored(), stored(PLAIN)]).toEqual([{ tint: 1 }, null]);
  // The export is handed on as a message to a page, so once page 1 is removed the request is
  // refused with 400.
  removePage(1);
  expect((await exportFiles(EDITED)).status).toBe(400);
});

it('never goes back to an older value, however far the worker is behind', async () => {
  server.hasQuickWorkers = false;
  const phone = await server.connect();
  // The last move lies beyond the end of the slider and is held at 5, which is the value that the
  // row and both merges below must show.
  for (const exposure of [2, 3, 9]) {
    phone.send({ type: 'remote-control', fileId, params: { exposure } });
    await phone.until('remote-control-accepted');
  }
  // The desktop has confirmed all moves, so the page has nothing to add.
  phone.send({ type: 'commit-params', fileId, params: {} });
  await phone.until('params-commit-queued');
  expect(stored()).toEqual({ exposure: 5, later: 'kept', ...CROP_STATE });

  const behind = { paramsJson: '{"exposure":2,"tint":1}', cropJson: null };
  const latest = { paramsJson: '{"exposure":5,"tint":1}', cropJson: null };
  // The worker still reports exposure 2, which is overlaid with the outstanding 5. Its tint of 1
  // stays, because the phone has not touched that slider.
  expect(withPhoneEditsToCome(EDITED, behind)).toEqual(latest);
  expect(withPhoneEditsToCome(EDITED, null)).toMatchObject({ paramsJson: '{"exposure":5}' });
  // The first finish ends the opening of the file, the second the carrying out of the moves. After
  // that nothing is outstanding, and toBe checks that the very same object is handed back instead
  // of a merged copy.
  server.workers[0]?.finish();
  server.workers[0]?.finish();
  expect(withPhoneEditsToCome(EDITED, behind)).toBe(behind);
});

it('stores a reset whole when the server stops before a worker has done so', async () => {
  server.hasQuickWorkers = false;
  const phone = await server.connect();
  // Sent ahead of the reset, so it must not show up in the stored row: a reset also cancels what
  // is still waiting for the worker.
  phone.send({ type: 'remote-control', fileId, params: { tint: 9 } });
  phone.send({ type: 'remote-control', fileId, action: 'reset-all' });
  phone.send({ type: 'commit-params', fileId, params: { exposure: 0 } });
  await phone.until('params-commit-queued');
  await stopRemoteWebServer();
  // The main window removes such a row when it opens.
  expect(isLegacyDefaultLikeEditRow(getEditParams(EDITED), null)).toBe(true);
});

it('stores the sliders and the crop itself when the server stops before a worker has done so', async () => {
  server.hasQuickWorkers = false;
  const phone = await server.connect();
  // Waiting for each answer keeps the steps apart, so that the next line can rely on the server
  // having taken in the move. Without a messageId the answer does not mean that the move is
  // stored.
  const control = async (fields: object) => {
    phone.send({ type: 'remote-control', fileId, ...fields });
    await phone.until('remote-control-accepted');
  };
  await control({ params: { tint: 8 } });
  await control({ params: { shadows: 6 } });
  // The worker has yet to carry out both moves.
  pushRemoteParamsFromPc(EDITED, '{"tint":1}', null);
  expect((await phone.until('params-updated')).at(-1)).toMatchObject({
    params: { tint: 8, shadows: 6 },
    cropJson: null,
  });
  // From here on a crop state is waiting for the worker. The desktop's next report therefore goes
  // out without cropJson, since sending the older state would undo on the phone what was just set
  // there.
  await control({ action: 'tone-curve-master-set', crop: { preset: 'fade', amount: 50 } });
  pushRemoteParamsFromPc(EDITED, '{"tint":1}', null);
  expect((await phone.until('params-updated')).at(-1)).not.toHaveProperty('cropJson');
  server.workers[0]?.finish();
  server.workers[0]?.finish();
  phone.send({ type: 'commit-params', fileId, params: { tint: 9 } });
  await control({ params: { contrast: 4 } });
  const cropRect = { x: 0.1, y: 0.1, w: 0.8, h: 0.8 };
  await control({ params: { cropSize: 80 }, crop: { cropRect } });
  await stopRemoteWebServer();
  // shadows 6 comes from a move that the worker had carried out but never stored, tint 9 from the
  // commit that replaced 8, and the rest from moves that the worker never got to. The stop has to
  // gather all of them.
  const sliders = { exposure: 1, later: 'kept', tint: 9, shadows: 6, contrast: 4, cropSize: 80 };
  expect(stored()).toEqual({ ...sliders, ...CROP_STATE, cropRect });
});

it('commits no old values of an editor that has not heard yet what another has stored', async () => {
  const phone = await server.connect();
  const desk = { exposure: 2, toneCurveEnabled: true };
  // The row says exposure 2, while the push after it still reports 1, as from an editor that lags
  // behind. A commit may add its own fields to the row but must not bring the reported values with
  // it.
  setEditParams(EDITED, '{"exposure":2}', '{"toneCurveEnabled":true}');
  pushRemoteParamsFromPc(EDITED, '{"exposure":1}', '{"toneCurveEnabled":false}');
  phone.send({ type: 'commit-params', fileId, params: { tint: 9 } });
  await phone.until('params-commit-saved');
  expect(stored()).toEqual({ ...desk, tint: 9 });

  // Repeats the outdated report so that the commit of a crop meets the same situation as the
  // commit of a slider did.
  pushRemoteParamsFromPc(EDITED, '{"exposure":1}', '{"toneCurveEnabled":false}');
  const crop = { cropRect: { x: 0.1, y: 0.1, w: 0.8, h: 0.8 } };
  phone.send({ type: 'commit-params', fileId, crop, reason: 'crop-back' });
  await phone.until('params-commit-saved');
  expect(stored()).toEqual({ ...desk, ...crop, tint: 9 });
});

it('brings no edit back that the desktop has removed before the worker got to it', async () => {
  server.hasQuickWorkers = false;
  const phone = await server.connect();
  phone.send({ type: 'select-file', fileId });
  for (const id of [fileId, fileIdOf(PLAIN)]) {
    phone.send({ type: 'commit-params', fileId: id, params: { tint: 9 } });
    await phone.until('params-commit-queued');
  }
  const before = getEditParams(EDITED);
  deleteEditParams(EDITED);
  // isReset makes noteDeskEdit forget the phone's edits of this file. The edit of PLAIN is
  // untouched by that, so the stop still stores its tint.
  noteDeskEdit(EDITED, { before, edit: null, isReset: true });
  await stopRemoteWebServer();
  expect([stored(), stored(PLAIN)]).toEqual([null, { tint: 9 }]);
});

it('tells a phone that its edit was removed at the desk while the worker is busy with the photo of another', async () => {
  const [phone, other] = [await server.connect(), await server.connect()];
  // The selection is needed: tellPhonesOfDesk does nothing for a file that no phone has selected.
  phone.send({ type: 'select-file', fileId });
  await phone.until('edit-state');
  other.send({ type: 'select-file', fileId: fileIdOf(OTHER) });
  await vi.waitFor(() => expect(server.workers[0]?.opened).toEqual([EDITED, OTHER]), 15_000);
  const before = getEditParams(EDITED);
  deleteEditParams(EDITED);
  noteDeskEdit(EDITED, { before, edit: null });
  // With no edit left, the phone gets the default values instead of an empty object, so exposure
  // visibly returns from 1 to 0. It comes from the main process, as the worker has OTHER open.
  expect((await phone.until('params-updated')).at(-1)).toMatchObject({
    params: { exposure: 0 },
    cropJson: null,
  });
  await vi.waitFor(() => expect(server.workers[0]?.opened).toEqual([EDITED, OTHER, EDITED]), 15_000);
});

it('lets the edit of a file go with it to the trash, and leaves nothing of it to the next file of that name', async () => {
  server.hasQuickWorkers = false;
  const phone = await server.connect();
  phone.send({ type: 'select-file', fileId });
  phone.send({ type: 'remote-control', fileId, params: { tint: 9 } });
  await phone.until('remote-control-accepted');
  // After two steps this worker has carried out tint 9 without storing it. It does not save in
  // time either, so the move must reach the row by another way when the record moves.
  const [busy] = server.workers;
  busy?.finish();
  busy?.finish();
  expect(await saveWorkerEdits([EDITED], 1)).toBe(false);

  const trashed = '/trash/edited.nef';
  // The edit has to move before the old record is deleted, or it would be deleted along with it.
  // The move also writes the outstanding tint into the row under the new path.
  moveRecords(new Map([[EDITED, trashed]]));
  deletePersistedFiles([EDITED]);
  expect(stored(trashed)).toMatchObject({ exposure: 1, tint: 9 });
  await phone.until('file-not-found');
  expect(busy?.destroy).toHaveBeenCalled();
  phone.send({ type: 'commit-params', fileId, params: { tint: 10 } });
  await phone.until('file-not-found');

  // The id is derived from the path, so the new file has the same id as the trashed one. Anything
  // still kept under it would show here or be stored by the stop below.
  upsertPersistedFiles([listed(EDITED)]);
  phone.send({ type: 'select-file', fileId });
  expect((await phone.until('edit-state')).at(-1)).toMatchObject({ params: { baseRotation90: 0 } });
  await stopRemoteWebServer();
  expect(stored()).toBeNull();
});

it('follows a file that moves while a phone edits it, also when the phone has not heard of that', async () => {
  const phone = await server.connect();
  phone.send({ type: 'select-file', fileId });
  phone.send({ type: 'remote-control', fileId, action: 'auto' });
  await vi.waitFor(() => expect(actions()).toEqual(['show-file', 'auto']), 15_000);

  const newPath = '/photos/2024/edited.nef';
  const newFileId = fileIdOf(newPath);
  moveFolder(EDITED, newPath, '/photos');
  expect((await phone.until('file-moved')).at(-1)).toEqual({ type: 'file-moved', fileId, newFileId });
  // Uses the old id although the move has been announced, as a phone would that missed the
  // message. The commit is stored under the new path, and the phone is told of the move again.
  phone.send({ type: 'commit-params', fileId, params: { tint: 9 } });
  await phone.until('file-moved');
  expect(stored(newPath)).toMatchObject({ exposure: 1, tint: 9 });
  // The first worker had not stored its auto tone, so the next one repeats it before saving, both
  // times with the new path.
  await vi.waitFor(() => expect(actions()).toEqual(['auto', 'save-current']), 15_000);
  expect(server.workers[1]?.controls).toMatchObject([{ filePath: newPath }, { filePath: newPath }]);

  // A new file now has the old path and so the old id, which from here on means that file and no
  // longer the moved one. After its removal the old id must not lead back to the moved file.
  upsertPersistedFiles([listed(EDITED)]);
  const rate = async (rating: number, ...fileIds: string[]) =>
    (await server.ask('/api/rating/set', { body: { fileIds, rating } })).json;
  expect(await rate(3, fileId)).toMatchObject({ fileIds: [fileId] });
  deletePersistedFiles([EDITED]);
  expect(await rate(3, fileId)).toMatchObject({ ok: false });
  expect(await rate(3, newFileId)).toMatchObject({ fileIds: [newFileId] });
});

it('tells the phone that its edit could not be stored', async () => {
  const phone = await server.connect();
  // Makes SQLite refuse every write on this connection, so the commit fails in the library itself
  // and its error text reaches the phone.
  getOrganizeDb().pragma('query_only = 1');
  const commit = { type: 'commit-params', fileId, params: { tint: 9 }, messageId: '0.3' };
  phone.send(commit);
  const error = 'attempt to write a readonly database';
  expect((await phone.until('params-commit-failed')).at(-1)).toMatchObject({ fileId, error });
  getOrganizeDb().pragma('query_only = 0');
  // The failed message got no answer, so the phone sends it again.
  phone.send(commit);
  // The two messages are params-commit-saved and params-commit-queued. Had the failed attempt been
  // remembered under its messageId, the repeat would be answered without being stored.
  expect(await phone.until('params-commit-queued')).toHaveLength(2);
  expect(stored()).toMatchObject({ tint: 9 });
});

it('answers a released slider and a reset once they would outlive a crash', async () => {
  server.hasQuickWorkers = false;
  const phone = await server.connect();
  const control = async (fields: object) => {
    phone.send({ type: 'remote-control', fileId, ...fields });
    await phone.until('remote-control-accepted');
    return stored();
  };
  // Without a messageId the move is confirmed before it is stored. The next move carries one, so
  // its answer waits for the library, and the earlier tint is stored along with it.
  expect(await control({ params: { tint: 8 } })).not.toHaveProperty('tint');
  expect(await control({ params: { shadows: 6 }, messageId: '0.1' })).toMatchObject({ tint: 8, shadows: 6 });
  await control({ action: 'reset-all', messageId: '0.2' });
  expect(isLegacyDefaultLikeEditRow(getEditParams(EDITED), null)).toBe(true);
});

it('answers an auto tone once the hidden editor has stored it, also to a phone that has connected anew', async () => {
  const lost = await server.connect();
  const auto = { type: 'remote-control', fileId, action: 'auto', messageId: '0.7' };
  lost.send(auto);
  await vi.waitFor(() => expect(actions()).toEqual(['auto']), 15_000);
  lost.socket.close();
  const phone = await server.connect();
  phone.send(auto);
  phone.send({ type: 'set-params', fileId, params: {} });
  // A single message means that the auto tone has not been confirmed yet, because until returns
  // everything that arrived up to the awaited type.
  expect(await phone.until('params-accepted')).toHaveLength(1);
  noteStored(EDITED);
  expect((await phone.until('remote-control-accepted')).at(-1)).toMatchObject({ messageId: '0.7' });
  // The third copy is answered at once and must not run again, so the worker still lists one auto.
  phone.send(auto);
  await phone.until('remote-control-accepted');
  expect(actions()).toEqual(['auto']);
});

it('carries out an auto tone after the next start of the server, when there was no time for it before', async () => {
  server.hasQuickWorkers = false;
  const lost = await server.connect();
  const auto = { type: 'remote-control', fileId, action: 'auto', messageId: '0.8' };
  lost.send({ type: 'commit-params', fileId, params: { tint: 5 }, messageId: '0.9' });
  lost.send({ ...auto, ageMs: 0 });
  await lost.until('params-commit-queued');
  // Slider values can be stored without the worker, but an auto tone cannot, and the limit ends
  // the wait for it. Since the phone got no answer, it sends the tone again, and the new start
  // must not take it for done.
  await stopRemoteWebServer(100);
  server.hasQuickWorkers = true;
  await server.start();
  const phone = await server.connect();
  phone.send({ ...auto, ageMs: 1000 });
  await vi.waitFor(() => expect(actions()).toEqual(['auto']), 15_000);
});

/** Has the desk store an edit in place of the present one. */
function editAtDesk(
  filePath: string,
  params: object,
  crop: object | null = null,
  changedAt = Date.now(),
): void {
  // Read before the row is overwritten, since changeBetween compares this state with the new one
  // to find what the desk has changed.
  const before = getEditParams(filePath);
  const edit = { paramsJson: JSON.stringify(params), cropJson: crop && JSON.stringify(crop) };
  setEditParams(filePath, edit.paramsJson, edit.cropJson);
  noteDeskEdit(filePath, { before, edit, changedAt });
}

const HALF = { cropRect: { x: 0, y: 0, w: 0.5, h: 0.5 } };
const control = { type: 'remote-control', action: 'set-params' };
const commit = {
  type: 'commit-params',
  params: { tint: 9, contrast: 9, rotation: 2 },
  crop: HALF,
  reason: 'crop-back',
};

// Each message claims to be an hour old, while the desk's edit is from just now. The phone loses
// exactly the settings that the desk has changed since: with tint 1 at the desk, its contrast 9
// still counts. rotation belongs to the crop, so another crop or a turn at the desk discards both.
// A reset touches everything and so gives way entirely.
it.each<[string, message: object, desk: [params: object, crop?: object], expected: object]>([
  ['a slider', { ...control, params: { tint: 9 } }, [{ contrast: 1 }], { contrast: 1, tint: 9 }],
  [
    'the same slider',
    { ...control, params: { tint: 9, contrast: 9 } },
    [{ tint: 1 }],
    { tint: 1, contrast: 9 },
  ],
  ['a commit', commit, [{ tint: 1 }], { tint: 1, contrast: 9, rotation: 2, ...HALF }],
  [
    'another crop',
    commit,
    [{}, { cropRect: { x: 0.5, y: 0, w: 0.5, h: 1 } }],
    { tint: 9, contrast: 9, cropRect: { x: 0.5, y: 0, w: 0.5, h: 1 } },
  ],
  ['a turn', commit, [{}, { baseRotationDelta90: 1 }], { tint: 9, contrast: 9, baseRotationDelta90: 1 }],
  ['a reset', { ...control, action: 'reset-all' }, [{ tint: 1 }], { tint: 1 }],
])(
  'lets a phone that was offline replace nothing newer from the desk: %s',
  async (name, message, desk, expected) => {
    const filePath = `/photos/${name}.nef`;
    upsertPersistedFiles([listed(filePath)]);
    editAtDesk(filePath, ...desk);
    const phone = await server.connect();
    phone.send({ ...message, fileId: fileIdOf(filePath), messageId: name, ageMs: 3_600_000 });
    // Both kinds of message have their own final answer, and waiting for the wrong one would never
    // end. The messageId is the case's name, so no case is taken for a repeat of another.
    await phone.until(
      'type' in message && message.type === control.type ? 'remote-control-accepted' : 'params-commit-queued',
    );
    expect(stored(filePath)).toEqual(expected);
  },
);

it.each([
  ['an earlier change at the desk', { tint: 1, contrast: 2 }, 60_000, { tint: 9, contrast: 2 }],
  ['an earlier removal of the edit', null, 60_000, { tint: 9 }],
  ['no later change', { tint: 1, contrast: 2 }, 0, { tint: 1, contrast: 2 }],
])("lets a phone's slider stay over %s", async (what, params, ageMs, expected) => {
  const filePath = `/photos/${what}.nef`;
  upsertPersistedFiles([listed(filePath)]);
  const phone = await server.connect();
  // The second move claims an age of 49 ms and the first 48, so it may look slightly older. It
  // must win all the same, because one phone's messages count in the order in which they arrive.
  for (const tint of [8, 9]) {
    const messageId = `${what} ${tint}`;
    phone.send({ ...control, fileId: fileIdOf(filePath), params: { tint }, messageId, ageMs: 40 + tint });
    await phone.until('remote-control-accepted');
  }
  const edit = params && { paramsJson: JSON.stringify(params), cropJson: null };
  // An age of 60,000 dates the desk's edit a minute back, before the phone's moves, so tint 9
  // replaces 1. An age of 0 makes it the newest, and tint 1 stays. For a removed edit only the
  // phone's slider is left.
  const kept = withNewerSliders(filePath, edit, Date.now() - ageMs);
  expect(JSON.parse(kept?.paramsJson ?? 'null')).toEqual(expected);
});

it('lets the desk store its sliders over those of an auto tone to come, but not over one that a finger moves', async () => {
  const phone = await server.connect();
  phone.send({ type: 'remote-control', fileId, action: 'auto', messageId: 'to come', ageMs: 40 });
  phone.send({ ...control, fileId, params: { tint: 9 }, ageMs: 40 });
  // This answer belongs to the slider: the auto tone has a messageId, and its answer waits until
  // its result is stored.
  await phone.until('remote-control-accepted');
  const edit = { paramsJson: '{"contrast":2,"tint":1}', cropJson: null };
  const kept = withNewerSliders(EDITED, edit, Date.now() - 60_000);
  expect(JSON.parse(kept?.paramsJson ?? 'null')).toEqual({ contrast: 2, tint: 9 });
});

it("counts a crop as changed when it was removed, but not when the camera's own crop became known", () => {
  const edit = (crop: object, params = {}) => ({
    paramsJson: JSON.stringify(params),
    cropJson: JSON.stringify(crop),
  });
  const ofCamera = { x: 0.1, y: 0.1, w: 0.8, h: 0.8 };
  expect(changeBetween(edit(HALF), null).settings).toContain(CROP);
  // The rectangle equals the camera's own crop, so nobody has drawn anything. cropSize 80 merely
  // follows from it and must not count as a change either.
  const opened = edit({ cropRect: ofCamera, sourceCropRect: ofCamera }, { cropSize: 80 });
  expect(changeBetween(null, opened).settings).not.toContain(CROP);
  const square = { x: 0.25, y: 0, w: 0.5, h: 1 };
  const drawnOnJpeg = edit({ ...HALF, baseRotationDelta90: 2 });
  // The same crop measured on the whole picture instead of within the camera's crop. HALF inside
  // the square gives x = 0.25 + 0 × 0.5 = 0.25, w = 0.5 × 0.5 = 0.25 and h = 0.5 × 1 = 0.5, so
  // only the frame of reference has changed.
  const developed = { cropRect: { x: 0.25, y: 0, w: 0.25, h: 0.5 }, sourceCropRect: square };
  const converted = edit({ ...developed, baseRotationDelta90: 2 });
  expect(changeBetween(drawnOnJpeg, converted).settings).not.toContain(CROP);
  // Here HALF is measured on the whole picture and starts at x 0 instead of 0.25, which is a
  // different crop.
  expect(changeBetween(converted, edit({ ...HALF, sourceCropRect: square })).settings).toContain(CROP);
});

it("turns a phone's crop along with the picture, unless the desk has drawn another crop with the turn", () => {
  const edit = (crop: object) => ({ paramsJson: '{}', cropJson: JSON.stringify(crop) });
  // A clockwise quarter turn takes the upper left quarter to the upper right, hence x 0.5. If the
  // rectangle stays at x 0 while the turn changes, it was drawn anew, and no turn may be applied
  // to the phone's crop.
  const turnedHalf = { cropRect: { x: 0.5, y: 0, w: 0.5, h: 0.5 }, baseRotationDelta90: 1 };
  expect(changeBetween(edit(HALF), edit(turnedHalf)).turns).toBe(1);
  expect(changeBetween(edit(HALF), edit({ ...turnedHalf, ...HALF })).turns).toBe(0);
});

it('carries out an auto tone that comes an hour late, unless the desk has set the same sliders since', async () => {
  const phone = await server.connect();
  const auto = { type: 'remote-control', fileId: fileIdOf(OTHER), action: 'auto', ageMs: 3_600_000 };
  // tint is not among the sliders that an auto tone sets, so this newer edit does not hold it
  // back. shadows is, and the second attempt is therefore confirmed without reaching the worker.
  editAtDesk(OTHER, { tint: 1 });
  phone.send({ ...auto, messageId: '1.1' });
  await vi.waitFor(() => expect(actions()).toEqual(['auto']), 15_000);
  noteStored(OTHER);
  await phone.until('remote-control-accepted');
  editAtDesk(OTHER, { tint: 1, shadows: 1 });
  phone.send({ ...auto, messageId: '1.2' });
  expect((await phone.until('remote-control-accepted')).at(-1)).toMatchObject({ messageId: '1.2' });
  expect(actions()).toEqual(['auto']);
});

it('changes nothing twice when the application has started anew before its answer came through', async () => {
  const filePath = '/photos/stored before the start.nef';
  upsertPersistedFiles([listed(filePath)]);
  // Stored without noteDeskEdit, so only the row itself tells of the change, as after a new start.
  // It is newer than the hour-old reset, which is confirmed but changes nothing.
  setEditParams(filePath, '{"tint":1}', null);
  const phone = await server.connect();
  phone.send({
    ...control,
    fileId: fileIdOf(filePath),
    action: 'reset-all',
    messageId: '2.1',
    ageMs: 3_600_000,
  });
  await phone.until('remote-control-accepted');
  expect(stored(filePath)).toEqual({ tint: 1 });
});

it('lets the later of two changes win when the desk stores the earlier one before the phone is back', () => {
  const filePath = '/photos/stored late.nef';
  const minutesAgo = (minutes: number) => Date.now() - minutes * 60_000;
  const fromPhone = (device: string, minutes: number, tint: number) =>
    withoutOutdated(filePath, { params: { tint } }, { time: minutesAgo(minutes), device })?.params;
  // The desk's change is stored now but dates from five minutes ago, and that date decides: the
  // phone's 8 from six minutes ago loses, its 9 from two minutes ago wins.
  editAtDesk(filePath, { tint: 1 }, null, minutesAgo(5));
  expect(fromPhone('one', 6, 8)).toEqual({});
  expect(fromPhone('one', 2, 9)).toEqual({ tint: 9 });
  editAtDesk(filePath, { tint: 2 }, null, minutesAgo(4));
  // Three minutes ago is later than both changes at the desk, yet earlier than the 9 that device
  // one set two minutes ago. That one must still be remembered after the desk has stored its older
  // value.
  expect(fromPhone('other', 3, 7)).toEqual({});
});

it('keeps a slider that only a phone has moved, though the application has started anew since', async () => {
  const made = { time: Date.now() - 3_600_000, device: 'phone' };
  const filePath = '/photos/edited before the start.nef';
  setEditParams(filePath, '{"tint":1}', null);
  // The row is newer than the phone's change and contains tint, so tint is dropped. It says
  // nothing of contrast, so nothing newer is known there and the phone's value stays.
  expect(withoutOutdated(filePath, { params: { tint: 9, contrast: 9 } }, made)).toEqual({
    params: { contrast: 9 },
  });
});

it('keeps what the desk does after a reset that the hidden editor has yet to carry out', async () => {
  server.hasQuickWorkers = false;
  const phone = await server.connect();
  phone.send({ ...control, fileId, params: { tint: 9 } });
  phone.send({ ...control, fileId, action: 'reset-all', messageId: '2.2' });
  // Two answers are awaited, one for the slider and one for the reset, so that the desk's edit
  // surely follows the reset. Otherwise the reset would rightly remove contrast.
  await phone.until('remote-control-accepted');
  await phone.until('remote-control-accepted');
  editAtDesk(EDITED, { contrast: 1 });
  phone.send({ ...control, fileId, params: { shadows: 2 }, messageId: '2.3' });
  await phone.until('remote-control-accepted');
  expect(stored()).toMatchObject({ contrast: 1, shadows: 2 });
  expect(stored()).not.toHaveProperty('tint');
});

it('brings back nothing that another phone behind the same address has set before a reset', async () => {
  // The query tells the two phones apart. Taken for one phone, the late slider would count as
  // following the reset, because it arrives after it, and tint would come back.
  const [phone, other] = [await server.connect({}, '/ws?phone=1'), await server.connect({}, '/ws?phone=2')];
  phone.send({ ...control, fileId, action: 'reset-all', messageId: '2.4' });
  await phone.until('remote-control-accepted');
  other.send({ ...control, fileId, params: { tint: 9 }, messageId: '2.5', ageMs: 3_600_000 });
  await other.until('remote-control-accepted');
  expect(stored()).not.toHaveProperty('tint');
});

it('turns the keystone along with a photo that a phone turns', async () => {
  setEditParams(EDITED, '{"transformV":-30}', null);
  const phone = await server.connect();
  const crop = { ...HALF, baseRotation90: 1, baseRotationDelta90: 1 };
  phone.send({ ...commit, fileId, params: {}, crop });
  await phone.until('params-commit-queued');
  // Sent twice because crop holds the total turn and not a further one. The first commit moves the
  // keystone from V -30 to H 30; the repeat finds the photo already turned and must leave both as
  // they are.
  phone.send({ ...commit, fileId, params: {}, crop });
  await phone.until('params-commit-queued');
  expect(stored()).toMatchObject({ transformH: 30, transformV: 0, baseRotationDelta90: 1 });
});

it('stores what a phone had said when the server is stopped', async () => {
  const phone = await server.connect();
  // Sent without waiting for answers, so the stop has to take in messages that are still on their
  // way. The last tint counts, and the socket closes with 1001, the WebSocket code for an endpoint
  // that goes away.
  for (const tint of [1, 2, 3]) phone.send({ type: 'remote-control', fileId, params: { tint } });
  await stopRemoteWebServer();
  expect(stored()).toMatchObject({ exposure: 1, tint: 3 });
  expect(await phone.closed).toBe(1001);
});

it('lets a commit that is repeated because its answer was lost undo nothing that the desk has changed since', async () => {
  const phone = await server.connect();
  const commit = { type: 'commit-params', fileId, params: { tint: 9 }, messageId: '0.5' };
  phone.send(commit);
  expect((await phone.until('params-commit-queued')).at(-1)).toMatchObject({ messageId: '0.5' });
  setEditParams(EDITED, '{"tint":2}', null);
  phone.send(commit);
  await phone.until('params-commit-queued');
  // The repeat is known by its messageId: it gets its answer again, but neither the row nor the
  // worker is touched a second time.
  expect(stored()).toEqual({ tint: 2 });
  await vi.waitFor(() => expect(actions()).toEqual(['save-current']), 15_000);
});

it('has the next worker repeat, once, what a dead one has carried out and not stored', async () => {
  const phone = await server.connect();
  const control = async (action: string, expected: string[]) => {
    phone.send({ type: 'remote-control', fileId, action });
    await vi.waitFor(() => expect(actions()).toEqual(expected), 15_000);
    await phone.until('remote-control-accepted');
  };
  await control('auto', ['auto']);
  phone.send({ type: 'commit-params', fileId, params: { tint: 9 } });
  await control('rotate90', ['auto', 'save-current', 'rotate90']);
  server.workers[0]?.die();
  // save-current had stored the auto tone, so only the turn after it is repeated. When the second
  // worker dies, its repeated rotate90 is not carried out a third time, and just the new auto is
  // left.
  await vi.waitFor(() => expect(actions()).toEqual(['rotate90']), 15_000);
  await control('auto', ['rotate90', 'auto']);
  server.workers[1]?.die();
  await vi.waitFor(() => expect(actions()).toEqual(['auto']), 15_000);
});

it('lets a slow worker finish a file before the next, skips files paged past, and replaces a dead worker', async () => {
  server.hasQuickWorkers = false;
  const phone = await server.connect();
  phone.send({ type: 'select-file', fileId });
  for (const params of [{ tint: 1 }, { exposure: 2 }, { tint: 3 }])
    phone.send({ type: 'remote-control', fileId, params });
  for (const filePath of [OTHER, PLAIN]) phone.send({ type: 'select-file', fileId: fileIdOf(filePath) });
  // An empty change serves as a marker: once it is answered, the server has read all the messages
  // before it, though the worker is still opening the first file.
  phone.send({ type: 'set-params', fileId, params: {} });
  await phone.until('params-accepted');

  const [first] = server.workers;
  expect(first?.controls).toEqual([]);
  first?.finish();
  // The three moves were merged while the file was opening: the later tint 3 replaces 1, and
  // exposure 2 is kept. OTHER was selected and left again in the meantime, so PLAIN is opened
  // next.
  expect(first).toMatchObject({ opened: [EDITED], controls: [{ params: { tint: 3, exposure: 2 } }] });
  first?.finish();
  expect(first?.opened).toEqual([EDITED, PLAIN]);

  server.hasQuickWorkers = true;
  first?.die();
  phone.send({ type: 'remote-control', fileId, action: 'auto' });
  // The first worker has died before it stored the edit of the first file, and the phone still waits for a picture of
  // the file that it has selected.
  const carriedOut = ['set-params', 'show-file', 'show-result', 'auto'];
  await vi.waitFor(() => expect(actions()).toEqual(carriedOut), 15_000);
  await stopRemoteWebServer();
  expect(actions()).toEqual([...carriedOut, 'save-with-pictures']);
  // The worker that died is also destroyed, and exactly once, just like the one that the stop
  // ends.
  expect(server.workers.map(({ destroy }) => destroy.mock.calls.length)).toEqual([1, 1]);
});

it('keeps the moves of sliders that a worker has not saved when it dies, or is too slow at the stop', async () => {
  server.hasQuickWorkers = false;
  const phone = await server.connect();
  const move = async (params: object) => {
    phone.send({ type: 'remote-control', fileId, params });
    await phone.until('remote-control-accepted');
  };
  await move({ tint: 1, exposure: 2 });
  server.workers[0]?.finish();
  server.workers[0]?.finish();
  // The desktop saves an edit without the phone's two moves.
  setEditParams(EDITED, '{"exposure":1,"later":"kept"}', JSON.stringify(CROP_STATE));
  server.workers[0]?.die();
  server.workers[1]?.finish();
  // The moves were carried out by the first worker but never stored, and the desk's save lacked
  // them. The server therefore has to keep them until they are stored, not just until a worker has
  // done them.
  expect(server.workers[1]?.controls).toMatchObject([{ params: { tint: 1, exposure: 2 } }]);

  await move({ tint: 3 });
  await stopRemoteWebServer();
  expect(stored()).toEqual({ exposure: 2, later: 'kept', tint: 3, ...CROP_STATE });
});

it('sends pictures only to phones that have selected the file, and of a burst the first and the newest', async () => {
  const [phone, other] = [await server.connect(), await server.connect()];
  phone.send({ type: 'select-file', fileId });
  await phone.until('edit-state');
  // The first picture goes out at once. The second is still waiting when the third arrives and is
  // replaced by it, so a slow phone does not fall behind.
  for (const text of ['one', 'two', 'three']) pushRemotePreviewFromPc(EDITED, btoa(text), '{}');
  await vi.waitFor(() => expect(phone.frames.map(String)).toEqual(['one', 'three']), 15_000);

  pushRemoteParamsFromPc(EDITED, '{"tint":2}', '{"engine":"jpg","baseRotation90":2}');
  // Unlike pictures, values go to phones that have selected nothing. The turn from the crop is
  // repeated among the params, and the engine reported by the desktop is blanked to null before it
  // is sent.
  expect(await other.until('params-updated')).toEqual([
    {
      ...{ type: 'params-updated', source: 'pc', fileId, params: { tint: 2, baseRotation90: 2 } },
      cropJson: '{"engine":null,"baseRotation90":2,"enginePinned":null}',
    },
  ]);
  expect([other.frames, connectedPhones().length]).toEqual([[], 2]);
});
