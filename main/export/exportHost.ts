import type { Page } from '../../bridge/main/index.ts';
import type { ChooseTarget } from '../metadata/index.ts';

export interface MessageBox {
  type: 'question' | 'warning';
  title?: string;
  message: string;
  detail: string;
  buttons: string[];
  defaultId: number;
  cancelId: number;
  noLink?: boolean;
}

/** What exporting needs of the desktop and of the system. */
export interface ExportHost {
  platform: NodeJS.Platform;
  /** Where macOS keeps sips and osascript. */
  systemProgramFolder: string;
  /** The user's folder of pictures, where macOS never clears up. */
  picturesFolder: string;
  /**
   * Asks over the window that the user is in, or else over one of ours. Answers the button; null when there is no
   * window.
   */
  ask(box: MessageBox): Promise<number | null>;
  /** Shows a message over that page's window while it exists. Answers the button. */
  tell(page: Page, box: MessageBox): Promise<number>;
  chooseOutputFolder(title: string): Promise<string | null>;
  chooseTarget: ChooseTarget;
  openWebPage(address: string): Promise<void>;
  /** Keeps the computer awake, and the main window at full speed, for the next picture of a run. */
  keepExporting(): void;
}

export const HEIF_NEEDS_MACOS = 'HEIF export is available on macOS only';

export const isMac = ({ platform }: Pick<ExportHost, 'platform'>) => platform === 'darwin';
