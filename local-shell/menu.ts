import type { MenuItemConstructorOptions } from 'electron';
import { isPressed } from './accelerators.ts';
import { app } from './app.ts';
import type { KeyPress } from './page/messages.ts';

type Role = NonNullable<MenuItemConstructorOptions['role']>;

/** What menu items do to a window. */
interface Window {
  close(): void;
  minimize(): void;
  maximize(): void;
  isFullScreen(): boolean;
  setFullScreen(isFull: boolean): void;
  readonly webContents: {
    executeJavaScript(code: string): Promise<unknown>;
    reload(): void;
    openDevTools(): void;
  };
}

const edit = (command: string) => (window?: Window) =>
  void window?.webContents.executeJavaScript(`document.execCommand('${command}')`);

/** What items with a role do by themselves. The other roles mean something on macOS only. */
const ROLES: { readonly [Name in Role]?: (window?: Window) => void } = {
  about: () => app.showAboutPanel(),
  quit: () => app.quit(),
  close: (window) => window?.close(),
  minimize: (window) => window?.minimize(),
  zoom: (window) => window?.maximize(),
  togglefullscreen: (window) => window?.setFullScreen(!window.isFullScreen()),
  reload: (window) => window?.webContents.reload(),
  toggleDevTools: (window) => window?.webContents.openDevTools(),
  undo: edit('undo'),
  redo: edit('redo'),
  cut: edit('cut'),
  copy: edit('copy'),
  paste: edit('paste'),
  selectAll: edit('selectAll'),
};

let focusedWindow: () => Window | undefined = () => undefined;

/** Items act on the window that has the focus, unless they are given another one. */
export const actOn = (find: typeof focusedWindow) => {
  focusedWindow = find;
};

class MenuItem {
  readonly id: string | undefined;
  readonly type: NonNullable<MenuItemConstructorOptions['type']>;
  readonly role: Role | undefined;
  readonly accelerator: string | undefined;
  readonly submenu: Menu | undefined;
  label: string;
  enabled: boolean;
  visible: boolean;
  checked: boolean;
  /** Does what choosing the item does; nothing while it is disabled. */
  readonly click: (event?: object, window?: Window) => void;

  constructor(options: MenuItemConstructorOptions) {
    const { id, submenu, role, accelerator, label = role ?? '', click } = options;
    this.id = id;
    this.role = role;
    this.accelerator = accelerator ?? undefined;
    this.submenu = Array.isArray(submenu) ? Menu.buildFromTemplate(submenu) : undefined;
    this.type = options.type ?? (submenu ? 'submenu' : 'normal');
    this.label = label;
    this.enabled = options.enabled ?? true;
    this.visible = options.visible ?? true;
    this.checked = options.checked ?? false;

    this.click = (event = {}, window = focusedWindow()) => {
      if (!this.enabled) return;
      if (this.type === 'checkbox') this.checked = !this.checked;
      if (role) ROLES[role]?.(window);
      // The application is written for Electron's items and windows, which these stand in for.
      else Reflect.apply(click ?? (() => {}), this, [this, window, event]);
    };
  }
}

export class Menu {
  static #application: Menu | null = null;
  /** Context menus that were opened, for tests to choose from. */
  static readonly popups: Menu[] = [];
  readonly items: MenuItem[] = [];

  static buildFromTemplate(template: readonly MenuItemConstructorOptions[]): Menu {
    const menu = new Menu();
    for (const options of template) menu.append(new MenuItem(options));
    return menu;
  }

  static setApplicationMenu(menu: Menu | null): void {
    Menu.#application = menu;
  }

  static getApplicationMenu(): Menu | null {
    return Menu.#application;
  }

  append(item: MenuItem): void {
    this.items.push(item);
  }

  getMenuItemById(id: string): MenuItem | null {
    return allItems(this).find((item) => item.id === id) ?? null;
  }

  popup(): void {
    Menu.popups.push(this);
  }
}

const allItems = ({ items }: Menu): MenuItem[] =>
  items.flatMap((item) => (item.submenu ? [item, ...allItems(item.submenu)] : [item]));

/** Chooses the item of the menu bar that a key stands for. Keys of text fields are left to the browser. */
export function chooseByKey(press: KeyPress, window: Window): void {
  const menu = Menu.getApplicationMenu();
  if (!menu || press.type !== 'keyDown') return;
  const isChosen = ({ accelerator, visible }: MenuItem) =>
    visible && accelerator !== undefined && isPressed(accelerator, press);
  allItems(menu).find(isChosen)?.click({ triggeredByAccelerator: true }, window);
}
