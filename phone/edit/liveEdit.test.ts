/*
 * Plays the phone's side of an edit against a pretended desktop, which records what it is sent and
 * can be cut off. Sliders, controls and commits run through the real modules, `tellEdit` and
 * `echo` bring the desktop's reports, and `noteAnswer` confirms that a message was stored. These
 * modules keep state between tests, so each test begins by letting time run out and forgetting the
 * edit and its unanswered messages. Time is faked, and nothing happens in it until a test moves it
 * on.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { RemoteFileItem } from '../../common/remote/library.ts';
import type { PhoneMessage, RemoteParams } from '../../common/remote/messages.ts';
import { screen } from '../page/screen.ts';
import { update } from '../page/state.ts';
import { changeCrop } from './cropping.ts';
import { edit } from './editState.ts';
import { applyRemoteStateMessage } from './fromDesktop.ts';
import {
  commitBeforeExport,
  commitParams,
  forgetEdit,
  noteEchoedParams,
  scheduleControl,
  sendRemoteControl,
  sendResetAll,
} from './liveEdit.ts';
import { applySliderValue } from './sliders.ts';
import { forgetUnanswered, noteAnswer, sendLostMessages } from './unansweredMessages.ts';

/**
 * `vi.mock` is lifted above the imports, so what its factory uses must be lifted too.
 */
const desktop = vi.hoisted((): { isReachable: boolean; received: Partial<PhoneMessage>[] } => ({
  isReachable: true,
  received: [],
}));
vi.hoisted(() => {
  // Lives outside the tested modules and so outlasts `vi.resetModules`, as real storage outlasts a
  // page.
  const kept = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, text: string) => void kept.set(key, text),
  });
});
vi.mock('../server/socket.ts', () => ({
  // Answers whether the message went out: `push` gives the new length, which is above 0, and a
  // desktop out of reach gives false and records nothing.
  send: (message: PhoneMessage) => desktop.isReachable && desktop.received.push(message) > 0,
}));

const file: RemoteFileItem = {
  id: 'a',
  name: 'a.jpg',
  extension: '.jpg',
  codecType: 'jpeg',
  mediaType: 'still',
  mtime: 0,
  fileSize: 1,
  orientation: 1,
  preRotated: null,
};
/**
 * Half the width tells this crop from the default one, whose width is 1.
 */
const CROP = '{"cropRect":{"x":0,"y":0,"w":0.5,"h":0.5}}';

const tellEdit = (params: RemoteParams) =>
  applyRemoteStateMessage({ type: 'edit-state', fileId: 'a', params, cropJson: CROP });
/**
 * Without `cropJson` the report says nothing of the crop, whereas null says that there is none and
 * brings the default.
 */
const echo = (params: RemoteParams, cropJson?: string | null) =>
  applyRemoteStateMessage({ type: 'params-updated', fileId: 'a', source: 'pc', params, cropJson });

vi.useFakeTimers();
beforeEach(() => {
  // Timers left by the test before fire here, while their messages still go to the old list.
  vi.advanceTimersByTime(60_000);
  Object.assign(desktop, { isReachable: true, received: [] });
  update(screen, { mode: 'edit', file });
  update(edit, { tab: 'dev' });
  forgetEdit();
  forgetUnanswered('a');
});

it('sends the first move at once, the next ones together, and the release after a pause', () => {
  for (const value of [1, 2, 3]) {
    applySliderValue('contrast', value, 'live');
    vi.advanceTimersByTime(20);
  }
  // The clock stands at 60 ms. The value 1 went out at once, while 2 and 3 are still held back.
  expect(desktop.received).toMatchObject([{ params: { contrast: 1 }, reason: 'live' }]);
  applySliderValue('contrast', 3, 'release');
  vi.advanceTimersByTime(10);
  // At 70 ms the value 3 goes out for both waiting moves, and 2 is never sent.
  expect(desktop.received.slice(1)).toMatchObject([{ params: { contrast: 3 }, reason: 'live' }]);
  vi.advanceTimersByTime(170);
  expect(desktop.received.slice(2)).toMatchObject([{ params: { contrast: 3 }, reason: 'release' }]);
});

// Neither a crop size moved before the edit is told nor the values that the desktop tells count as
// changes to store, so both commits stay silent.
it.each(['dev', 'crop'] as const)('commits nothing of a photo that is only passed in the %s tab', (tab) => {
  update(edit, { tab });
  applySliderValue('cropSize', 50, 'release');
  commitParams('adjacent');
  tellEdit({ exposure: 1 });
  commitParams('adjacent');
  expect(desktop.received).toEqual([]);
});

it('commits the changes that are not stored yet, as they were made, and lets nothing follow the commit', () => {
  tellEdit({ exposure: 1, fixedKelvin: 5000 });
  applySliderValue('tint', 5, 'live');
  echo({ tint: 5 });
  applySliderValue('shadows', 9, 'release');
  // An echo from before the move of `shadows` must not take back the 9.
  echo({ shadows: 0 });
  scheduleControl({ action: 'tone-curve-master-set' });
  // Sends first what still waits for its timer, then the commit. The commit after it finds nothing
  // new.
  commitParams('back');
  vi.runAllTimers();
  commitParams('back');
  // The first message, the live `tint`, is skipped. `exposure` and `fixedKelvin` are absent from
  // the commit because the user did not touch them.
  expect(desktop.received.slice(1)).toEqual([
    expect.objectContaining({ params: { shadows: 9 } }),
    expect.objectContaining({ action: 'tone-curve-master-set' }),
    {
      type: 'commit-params',
      params: { tint: 5, shadows: 9 },
      reason: 'back',
      messageId: expect.any(String),
      ageMs: 0,
    },
  ]);
});

it('repeats a released slider and a reset until the desktop has stored them, since it may die with what it has heard', () => {
  tellEdit({});
  applySliderValue('tint', 5, 'live');
  applySliderValue('tint', 5, 'release');
  vi.runAllTimers();
  // An echo shows that the value was heard, not that it was stored, so `tint` is still repeated
  // below.
  echo({ tint: 5 });
  applySliderValue('shadows', 9, 'reset-param');
  // Empties the record and answers what is sent again.
  const heard = () => {
    desktop.received = [];
    sendLostMessages();
    return desktop.received;
  };
  expect(heard()).toMatchObject([{ params: { tint: 5 } }, { params: { shadows: 9 } }]);
  sendResetAll();
  commitParams('back');
  // The reset makes the two slider messages before it pointless, so they are dropped.
  expect(heard()).toMatchObject([{ action: 'reset-all' }, { type: 'commit-params' }]);
  for (const { messageId } of [...desktop.received]) noteAnswer(messageId);
  expect(heard()).toEqual([]);
});

it('shows a reset whatever a late echo says, and brings none of its zeros with the commit, which may come days later', () => {
  sendResetAll();
  echo({ exposure: 2 });
  commitParams('back');
  expect(edit.params.exposure).toBe(0);
  expect(desktop.received.at(-1)).toMatchObject({ type: 'commit-params', params: {} });
  // Needed besides the line above, where the empty `params` would match an object with any
  // content.
  expect(desktop.received.at(-1)).not.toHaveProperty('params.exposure');
});

it('keeps the held slider and takes the rest, but no echo while cropping', () => {
  update(edit, { heldKey: 'exposure' });
  applySliderValue('exposure', 2, 'live');
  // `exposure` is held and stays at 2, while `tint` and the crop are taken over.
  tellEdit({ exposure: 1, tint: 7 });
  echo({ shadows: 3 });
  expect(edit).toMatchObject({
    params: { exposure: 2, tint: 7, shadows: 3 },
    crop: { cropRect: { w: 0.5 } },
  });
  update(edit, { tab: 'crop' });
  // While cropping, neither the 0 nor the missing crop is adopted. The same null takes effect
  // below, once the tab is left.
  echo({ tint: 0 }, null);
  expect(edit).toMatchObject({ params: { tint: 7 }, crop: { cropRect: { w: 0.5 } } });
  update(edit, { tab: 'dev' });
  echo({}, null);
  expect(edit.crop.cropRect.w).toBe(1);
});

it("moves a crop into the camera's own when the desktop learns of that only while it is drawn", () => {
  tellEdit({});
  update(edit, { tab: 'crop' });
  // Marks the crop as not yet stored, though it is unchanged, so that learning of the camera's
  // crop sends it again.
  changeCrop(edit.crop);
  const square = { x: 0.25, y: 0, w: 0.5, h: 1 };
  // Of this crop only `sourceCropRect` is used, since the page's own rectangle is ahead of the
  // desktop's.
  echo({}, JSON.stringify({ cropRect: square, sourceCropRect: square }));
  commitParams('confirm');
  // Half of the camera's width of 0.5 is 0.25, starting at 0.25, and half of its full height is
  // 0.5.
  expect(desktop.received.at(-1)).toMatchObject({
    crop: { cropRect: { x: 0.25, y: 0, w: 0.25, h: 0.5 }, sourceCropRect: square },
  });
});

it('exports nothing older than the page shows, and repeats what was lost with a connection', async () => {
  applySliderValue('tint', 5, 'live');
  desktop.isReachable = false;
  // The expectation is attached before time moves on, otherwise the refusal would have no handler
  // when it comes.
  const refused = expect(commitBeforeExport(['a'])).rejects.toThrow('Disconnected');
  await vi.advanceTimersByTimeAsync(10_000);
  await refused;
  applySliderValue('shadows', 9, 'live');
  commitParams('back');

  Object.assign(desktop, { isReachable: true, received: [] });
  sendLostMessages();
  const commits = [...desktop.received];
  // The failed export has left a commit of its own, so each change is repeated in its own message,
  // in the order made.
  expect(commits).toMatchObject([{ params: { tint: 5 } }, { params: { shadows: 9 } }]);
  sendLostMessages();
  expect(desktop.received).toEqual([...commits, ...commits]);
  // The photo b has nothing unanswered and does not hold up the export.
  const committed = commitBeforeExport(['a', 'b']);
  for (const commit of commits) if ('messageId' in commit) noteAnswer(commit.messageId);
  await committed;
  sendLostMessages();
  // Two rounds of two commits make 4. After the answers, nothing is added.
  expect(desktop.received).toHaveLength(4);
});

it('lets two exports wait for their photos at once, but not for what the hidden editor has yet to store', async () => {
  sendRemoteControl({ action: 'auto' });
  commitParams('back');
  const committed = [commitBeforeExport(['a']), commitBeforeExport(['a', 'b'])];
  const { messageId } = desktop.received.find(({ type }) => type === 'commit-params') ?? {};
  // Answers the commit alone. The `auto` stays unanswered, and both exports must still finish.
  noteAnswer(messageId);
  // Lets the 10 seconds pass in which the export of the test above gave up.
  await Promise.all([...committed, vi.advanceTimersByTimeAsync(10_000)]);
});

it('sends curves and auto tone again that were lost with a connection, the last of each, before the commit', () => {
  desktop.isReachable = false;
  // Of the same action the later one replaces the earlier, so 40 is not sent again.
  for (const amount of [40, 50]) sendRemoteControl({ action: 'tone-curve-master-set', crop: { amount } });
  sendRemoteControl({ action: 'auto' });
  commitParams('back');
  desktop.isReachable = true;
  sendLostMessages();
  expect(desktop.received).toMatchObject([
    { action: 'tone-curve-master-set', crop: { amount: 50 } },
    { action: 'auto' },
    { type: 'commit-params', params: {} },
  ]);
});

it('lets go of a slider without it going back to what the desktop tells before it hears of the last move', () => {
  tellEdit({});
  for (const value of [4, 5]) applySliderValue('tint', value, 'live');
  applySliderValue('tint', 5, 'release');
  vi.advanceTimersByTime(100);
  // This echo answers the first move and is older than the 5 on the page.
  echo({ tint: 4 });
  vi.runAllTimers();
  expect(desktop.received.at(-1)).toMatchObject({ params: { tint: 5 }, reason: 'release' });
  // Once the desktop has repeated the 5, no move of the page is newer, and the 6 is accepted.
  noteEchoedParams({ tint: 5 });
  echo({ tint: 6 });
  expect(edit.params.tint).toBe(6);
});

it('sends the sliders that were lost with a connection before the auto tone that followed them, and not after it', () => {
  tellEdit({});
  applySliderValue('tint', 5, 'release');
  sendRemoteControl({ action: 'auto' });
  vi.runAllTimers();
  const [slider, auto] = [expect.objectContaining({ params: { tint: 5 } }), { action: 'auto' }];
  expect(desktop.received).toMatchObject([slider, auto]);
  commitParams('back');
  desktop.received = [];
  sendLostMessages();
  // With `tint: 5` the commit would set the slider again after the auto tone had run.
  expect(desktop.received).toMatchObject([
    slider,
    auto,
    { params: expect.not.objectContaining({ tint: 5 }) },
  ]);
});

it('keeps a move that reached nobody, and sends it again', () => {
  tellEdit({ tint: 1, shadows: 1 });
  applySliderValue('tint', 5, 'live');
  echo({ tint: 1 });
  // A whole edit comes as after a new connection. The page keeps its own 5 and sends it at once,
  // and takes `shadows` from the desktop.
  tellEdit({ tint: 1, shadows: 2 });
  expect(edit.params).toMatchObject({ tint: 5, shadows: 2 });
  expect(desktop.received).toMatchObject([{ params: { tint: 5 } }, { params: { tint: 5 } }]);
});

it('keeps a curve preset that was turned down to nothing, so that it can be turned up again', () => {
  tellEdit({});
  update(edit, { tone: { ...edit.tone, preset: 'fade', amount: 0 } });
  // This record holds no curve, just as one whose preset was turned down to 0.
  echo({}, CROP);
  expect(edit.tone).toMatchObject({ preset: 'fade', amount: 0 });
  // A record with a curve of its own replaces the preset that was kept.
  echo({}, '{"toneCurvePoints":[28,72,128,184,228]}');
  expect(edit.tone.preset).not.toBe('fade');
});

it('sends what was edited without a connection from the next page, when the phone has dropped this one', async () => {
  tellEdit({});
  desktop.isReachable = false;
  applySliderValue('tint', 5, 'live');
  commitParams('hidden');
  // The next import gets fresh modules with empty memory, so the commit can come only from the
  // storage.
  vi.resetModules();
  vi.advanceTimersByTime(60_000);
  desktop.isReachable = true;
  const nextPage = await import('./unansweredMessages.ts');
  nextPage.sendLostMessages();
  // The age counts from the commit, not from the new page.
  expect(desktop.received).toMatchObject([{ type: 'commit-params', params: { tint: 5 }, ageMs: 60_000 }]);
});
