import { once } from 'node:events';
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { addPage, type PageKind, removePage } from '../../bridge/main/index.ts';
import { withTemporaryUserData } from '../store/testing/temporaryLibrary.ts';
import { userDataFolder } from '../userDataFolder.ts';
import { followFocus, setEditActive } from './editors.ts';
import { handleInbound } from './inbound.ts';
import { reportSlider } from './plugins.ts';
import { actualPort, startLoupedeckBridge, stopLoupedeckBridge } from './server.ts';
import { connectPlugin } from './testing/examplePlugin.ts';

withTemporaryUserData();
beforeEach(async () => {
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockReturnValue();
  followFocus(undefined);
  await startLoupedeckBridge();
});
afterEach(stopLoupedeckBridge);

let lastId = 0;

function openPage(kind: PageKind) {
  const pushed: unknown[] = [];
  const send = (_channel: string, value: unknown) => void pushed.push(value);
  const page = { id: ++lastId, kind, pushed, send, isDestroyed: () => false };
  addPage(page);
  onTestFinished(() => removePage(page.id));
  return page;
}

it('brings a late plug-in up to date, and tells it the mode of the window in front', async () => {
  const [main, preview] = [openPage('main'), openPage('preview')];
  const slider = (key: string, value: number) => ({
    key,
    value,
    label: key,
    formatted: '',
    valueIsKelvin: false,
  });
  for (const state of [slider('exposure', 1), slider('tint', 2), slider('exposure', 3)]) reportSlider(state);
  using plugin = await connectPlugin(userDataFolder());
  setEditActive(preview, true);
  for (const id of [preview.id, preview.id, main.id, preview.id, undefined]) followFocus(id);
  await plugin.settled();
  expect(plugin.received).toEqual([
    { type: 'hello', protocol: 1 },
    { type: 'mode-changed', mode: 'browse' },
    { type: 'slider-changed', ...slider('exposure', 3) },
    { type: 'slider-changed', ...slider('tint', 2) },
    ...['edit', 'browse', 'edit', 'browse'].map((mode) => ({ type: 'mode-changed', mode })),
  ]);
});

it('passes on what it understands, and stays connected over the rest', async () => {
  const { pushed } = openPage('main');
  using plugin = await connectPlugin(userDataFolder());
  for (const text of ['{', 'null', '{"type":"new"}', '{"type":"command","command":{}}'])
    plugin.socket.send(text);
  for (const delta of [2.7, 0, '3']) plugin.send({ type: 'knob-delta', key: 'tint', delta });
  plugin.send({ type: 'knob-delta', key: 'tint', delta: -0.4, modifiers: { shiftKey: true } });
  plugin.send({ type: 'knob-press', key: 'tint' });
  plugin.send({ type: 'command', command: 'rate-3' });
  await plugin.settled();
  expect(pushed).toEqual([
    { key: 'tint', direction: 1, ticks: 2, modifiers: {} },
    { key: 'tint', direction: -1, ticks: 1, modifiers: { shiftKey: true } },
    { key: 'tint' },
    { command: 'rate-3' },
  ]);
});

it('drives only the editor that had the focus last, and never the hidden one', () => {
  const [main, preview, hidden] = [openPage('main'), openPage('preview'), openPage('remote-edit-worker')];
  const reached = () => {
    handleInbound('{"type":"command","command":"reset-all"}');
    return [main, preview, hidden].filter(({ pushed }) => pushed.pop()).map(({ kind }) => kind);
  };
  for (const page of [main, preview, hidden]) setEditActive(page, true);
  for (const id of [main.id, preview.id, undefined]) followFocus(id);
  expect(reached()).toEqual(['preview']);
  followFocus(main.id);
  expect(reached()).toEqual(['main']);
  setEditActive(main, false);
  expect(reached()).toEqual(['main', 'preview']);
});

it('has one window step and mark, the one that had the focus last, and no other', () => {
  const pages = [openPage('main'), openPage('preview')];
  const [main, preview] = pages;
  const reached = (command: string) => {
    handleInbound(JSON.stringify({ type: 'command', command }));
    return pages.filter(({ pushed }) => pushed.pop()).map(({ kind }) => kind);
  };
  for (const id of [main?.id, preview?.id, undefined]) followFocus(id);
  expect(reached('browse-next-image')).toEqual(['preview']);
  expect(reached('rate-3')).toEqual(['preview']);
  expect(reached('stack-toggle-all')).toContain('main');
  followFocus(main?.id);
  expect(reached('label-red')).toEqual(['main']);
});

it('refuses web pages and large messages, and ends with a plug-in connected', async () => {
  for (const origin of ['https://example.com', 'null'])
    await expect(connectPlugin(userDataFolder(), { origin })).rejects.toThrow('403');
  using greedy = await connectPlugin(userDataFolder());
  using plugin = await connectPlugin(userDataFolder());
  greedy.socket.send('x'.repeat(10_000));
  await once(greedy.socket, 'close');
  await plugin.settled();
  await Promise.all([stopLoupedeckBridge(), once(plugin.socket, 'close')]);
  expect(actualPort()).toBeNull();
});
