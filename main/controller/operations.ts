import { handle, listen, livePages } from '../../bridge/main/index.ts';
import { followFocus, setEditActive } from './editors.ts';
import { reportSlider, setPluginMode } from './plugins.ts';
import { actualPort } from './server.ts';

/** What the bridge needs to know of the windows. */
export interface ControllerHost {
  /** Undefined while another application has the focus. */
  focusedPageId(): number | undefined;
  /** Whenever a window gains or loses the focus, or closes. */
  onFocusChange(listener: () => void): void;
  /** When a window loads its page anew or loses it in a crash. An editor there had no chance to say that it closed. */
  onPageGone(listener: (pageId: number) => void): void;
}

export function registerLoupedeckIPC(host: ControllerHost): void {
  host.onFocusChange(() => followFocus(host.focusedPageId()));
  host.onPageGone((pageId) => {
    const page = livePages().find(({ id }) => id === pageId);
    if (page) setEditActive(page, false);
    followFocus(host.focusedPageId());
  });
  listen('loupedeckNotifyMode', (_sender, { mode }) => setPluginMode(mode));
  listen('loupedeckNotifySlider', (_sender, slider) => reportSlider(slider));
  listen('loupedeckSetEditActive', (sender, { active }) => {
    setEditActive(sender, active);
    if (sender.id === host.focusedPageId()) followFocus(sender.id);
  });
  handle('loupedeckGetPort', actualPort);
}
