/*
 * Compares the whole menu bar of macOS and of Windows with the text a user would read, one line
 * for each menu. The template is plain data, so no Electron has to run.
 */
import type { MenuItemConstructorOptions } from 'electron';
import { expect, it } from 'vitest';
import { getMainMessages } from '../../i18n/index.ts';
import { menuTemplate } from './menuTemplate.ts';

const everything = {
  appName: 'Kivo Mediascope',
  messages: getMainMessages('en'),
  isEnabled: () => true,
  send: () => {},
  openManual: () => {},
};

/** A menu bar as the user sees it: a line for every menu. */
const shown = (template: MenuItemConstructorOptions[]) =>
  template.map(({ label, submenu }) => {
    // The hidden items that carry macOS's system keys have no label, and would otherwise show up
    // as extra separators.
    const items = Array.isArray(submenu) ? submenu.filter(({ visible }) => visible !== false) : [];
    // A separator has no label and becomes '|'. An accelerator follows its label after a space, so
    // 'Settings...' with 'Cmd+,' and the comma of the join gives 'Settings... Cmd+,,'.
    const texts = items.map((item) => [item.label ?? '|', item.accelerator].filter(Boolean).join(' '));
    return `${label}: ${texts.join(', ')}`;
  });

it.each([
  [
    'darwin',
    [
      'Kivo Mediascope: About Kivo Mediascope, |, Settings... Cmd+,, Acknowledgements..., |, Hide Kivo Mediascope, Hide Others, |, Quit Kivo Mediascope',
      'Edit: Edit Capture Time..., Assign Location from GPX...',
      'Window: Minimize, Zoom, |, Toggle Full Screen Ctrl+Cmd+F, |, Workspaces..., Custom Tags..., |, Bring All to Front',
      'Help: Manual',
    ],
  ],
  [
    'win32',
    [
      'File: Settings... Ctrl+,, |, Toggle Full Screen F11, |, Quit',
      'Edit: Edit Capture Time..., Assign Location from GPX...',
      'Window: Minimize, Workspaces..., Custom Tags...',
      'Help: Manual, |, Acknowledgements..., |, About Kivo Mediascope',
    ],
  ],
] as const)('shows the menus of %s', (platform, menus) => {
  expect(shown(menuTemplate(platform, everything))).toEqual(menus);
});
