/*
 * Tests the application menu and the about panel on a small fake of Electron. The fake Menu keeps
 * the installed items in a plain list, and the fake bridge keeps the handlers by name, so that a
 * test can call them as a page would. The tests share this state and nothing resets it, so each
 * one rebuilds the menu before it looks at it.
 */
import path from 'node:path';
import { expect, it, vi } from 'vitest';
import type { UiLanguagePreference } from '../../../common/settings/language.ts';
import { configureMainI18n, getCurrentMainMessages, getMainMessages } from '../../i18n/index.ts';
import { rebuildApplicationMenu, registerMenuOperations, switchItemsOff } from './index.ts';

/**
 * Vitest moves vi.mock above the imports, so whatever the mock factories use must be created in
 * vi.hoisted, which runs before them.
 */
const { operations, installed, aboutPanel, openPath } = vi.hoisted(() => ({
  operations: new Map<string, (...given: unknown[]) => void>(),
  installed: { items: [] as Item[] },
  aboutPanel: { credits: '' },
  openPath: vi.fn(),
}));

interface Item {
  id?: string;
  label?: string;
  enabled?: boolean;
  click?: () => void;
  submenu?: Item[];
}

vi.mock('electron', () => ({
  app: {
    getAppPath: () => '/app',
    getVersion: () => '3.1.0',
    setAboutPanelOptions: (options: object) => Object.assign(aboutPanel, options),
  },
  shell: { openPath },
  Menu: {
    // Drops the menus themselves and keeps their items in one flat list, where getMenuItemById can
    // find them without descending into submenus.
    buildFromTemplate: (template: Item[]) => template.flatMap(({ submenu = [] }) => submenu),
    setApplicationMenu: (items: Item[]) => Object.assign(installed, { items }),
    getApplicationMenu: () => ({
      getMenuItemById: (id: string) => installed.items.find((item) => item.id === id),
    }),
  },
}));
vi.mock('../../../bridge/main/index.ts', () => ({
  handle: (name: string, answer: () => void) => operations.set(name, answer),
  listen: (name: string, react: () => void) => operations.set(name, react),
}));

const editItems = () =>
  installed.items
    .filter(({ enabled }) => enabled !== undefined)
    .map(({ label, enabled }) => `${label} ${enabled ? 'on' : 'off'}`);

it('keeps what the main window switched on when the language changes, and until it closes', () => {
  let language: UiLanguagePreference = 'en';
  configureMainI18n(
    () => language,
    () => 'en',
  );
  registerMenuOperations();
  rebuildApplicationMenu();
  expect(editItems()).toEqual(['Edit Capture Time... off', 'Assign Location from GPX... off']);

  operations.get('setTimeEditMenuEnabled')?.({}, true);
  language = 'ja';
  // The rebuild asks the menu that is still installed which items are on, and only then replaces
  // it. That is how 'on' survives the change to Japanese labels.
  operations.get('refreshAppMenu')?.();
  const { editCaptureTime, assignLocationFromGpx } = getMainMessages('ja');
  expect(editItems()).toEqual([`${editCaptureTime} on`, `${assignLocationFromGpx} off`]);
  switchItemsOff();
  expect(editItems()).toEqual([`${editCaptureTime} off`, `${assignLocationFromGpx} off`]);
});

it('points to the licences by the name that the menu has for them', () => {
  rebuildApplicationMenu();
  const { acknowledgements } = getCurrentMainMessages();
  expect(installed.items.some(({ label }) => label === acknowledgements)).toBe(true);
  expect(aboutPanel.credits).toContain(acknowledgements);
});

it.each([
  ['ja', 'index.ja.html'],
  ['ko', 'index.html'],
] as const)('opens the manual for a user who reads %s', (language, page) => {
  configureMainI18n(
    () => language,
    () => 'en',
  );
  rebuildApplicationMenu();
  installed.items.find(({ label }) => label === getMainMessages(language).manual)?.click?.();
  // The fake app has no isPackaged, so the path is the one in the source tree, below the '/app' of
  // getAppPath.
  expect(openPath).toHaveBeenLastCalledWith(path.join('/app/resources/manual', page));
  expect(aboutPanel.credits).toContain(`/resources/manual/${page}\n`);
});
