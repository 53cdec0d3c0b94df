import type { MenuItemConstructorOptions } from 'electron';
import type { MainMessages } from '../../i18n/index.ts';
import type { MenuCommand } from './sendToMain.ts';

/** The items that the main window switches on and off as its selection changes. */
export type SwitchedItem = 'edit-capture-time' | 'assign-location-from-gpx';

interface Dependencies {
  readonly appName: string;
  readonly messages: MainMessages;
  readonly isEnabled: (item: SwitchedItem) => boolean;
  readonly send: (command: MenuCommand) => void;
  readonly openManual: () => void;
}

/** The menu bar as the platform's users expect it, in the language of the messages. */
export function menuTemplate(
  platform: NodeJS.Platform,
  dependencies: Dependencies,
): MenuItemConstructorOptions[] {
  const { appName, messages: text, isEnabled, send, openManual } = dependencies;

  const command = (name: MenuCommand, label: string, more: MenuItemConstructorOptions = {}) => ({
    id: name,
    label,
    click: () => send(name),
    ...more,
  });
  const switched = (id: SwitchedItem) => ({ id, enabled: isEnabled(id) });

  const about = { label: text.aboutApp({ appName }), role: 'about' } as const;
  const acknowledgements = command('onOpenAcknowledgements', text.acknowledgements);
  const workspaces = command('onOpenWorkspaceManage', text.workspaces);
  const customTags = command('onOpenCustomTags', text.customTags);
  const minimize = { label: text.minimize, role: 'minimize' } as const;
  const manual = { label: text.manual, click: openManual };
  const editMenu = menu(text.edit, [
    [
      command('onOpenTimeEdit', text.editCaptureTime, switched('edit-capture-time')),
      command('onOpenGpxImport', text.assignLocationFromGpx, switched('assign-location-from-gpx')),
    ],
  ]);

  return platform === 'darwin'
    ? [
        menu(appName, [
          [about],
          [command('onOpenSettings', text.settings, { accelerator: 'Cmd+,' }), acknowledgements],
          [
            { label: text.hideApp({ appName }), role: 'hide' },
            { label: text.hideOthers, role: 'hideOthers' },
          ],
          [{ label: text.quitApp({ appName }), role: 'quit' }, ...systemKeys],
        ]),
        editMenu,
        // The system adds the open windows and its own ways to place them.
        menu(
          text.window,
          [
            [minimize, { label: text.zoom, role: 'zoom' }],
            [{ label: text.fullScreen, role: 'togglefullscreen', accelerator: 'Ctrl+Cmd+F' }],
            [workspaces, customTags],
            [{ label: text.bringAllToFront, role: 'front' }],
          ],
          'window',
        ),
        menu(text.help, [[manual]], 'help'),
      ]
    : [
        menu(text.file, [
          [command('onOpenSettings', text.settings, { accelerator: 'Ctrl+,' })],
          [{ label: text.fullScreen, role: 'togglefullscreen', accelerator: 'F11' }],
          [{ label: text.quit, role: 'quit' }],
        ]),
        editMenu,
        menu(text.window, [[minimize, workspaces, customTags]]),
        menu(text.help, [[manual], [acknowledgements], [about]], 'help'),
      ];
}

/**
 * On macOS, Cmd+W closes a window, and a text field knows Cmd+C and its like, only through items of the menu bar. These
 * are not shown, and stand in the application's own menu.
 */
const systemKeys = (['close', 'undo', 'redo', 'cut', 'copy', 'paste', 'selectAll'] as const).map((role) => ({
  role,
  visible: false,
  acceleratorWorksWhenHidden: true,
}));

/** Groups of items with a line between them. */
function menu(
  label: string,
  groups: MenuItemConstructorOptions[][],
  role?: MenuItemConstructorOptions['role'],
) {
  const submenu = groups.flatMap((group, index) =>
    index === 0 ? group : [{ type: 'separator' } as const, ...group],
  );
  return { label, role, submenu };
}
