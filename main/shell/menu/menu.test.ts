import { expect, it, vi } from 'vitest';
import type { UiLanguagePreference } from '../../../common/language.ts';
import { configureMainI18n, getMainMessages } from '../../messages/index.ts';
import { rebuildApplicationMenu, registerMenuOperations } from './index.ts';

const { operations, installed } = vi.hoisted(() => ({
  operations: new Map<string, (...given: unknown[]) => void>(),
  installed: { items: [] as Item[] },
}));

interface Item {
  id?: string;
  label?: string;
  enabled?: boolean;
  submenu?: Item[];
}

vi.mock('electron', () => ({
  app: { getAppPath: () => '/app', getVersion: () => '3.1.0', setAboutPanelOptions: () => {} },
  Menu: {
    buildFromTemplate: (template: Item[]) => template.flatMap(({ submenu = [] }) => submenu),
    setApplicationMenu: (items: Item[]) => Object.assign(installed, { items }),
    getApplicationMenu: () => ({
      getMenuItemById: (id: string) => installed.items.find((item) => item.id === id),
    }),
  },
}));
vi.mock(import('../../../bridge/contract/index.ts'), async (original) => ({
  ...(await original()),
  isBuilt: () => true,
}));
vi.mock('../../../bridge/main/index.ts', () => ({
  handle: (name: string, answer: () => void) => operations.set(name, answer),
  listen: (name: string, react: () => void) => operations.set(name, react),
}));

const editItems = () =>
  installed.items.filter(({ id }) => id).map(({ label, enabled }) => `${label} ${enabled ? 'on' : 'off'}`);

it('keeps what the main window switched on when the language changes', () => {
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
  operations.get('refreshAppMenu')?.();
  const { editCaptureTime, assignLocationFromGpx } = getMainMessages('ja');
  expect(editItems()).toEqual([`${editCaptureTime} on`, `${assignLocationFromGpx} off`]);
});
