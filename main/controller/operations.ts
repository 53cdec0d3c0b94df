import { handle, listen } from '../../bridge/main/index.ts';
import { followFocus, setEditActive } from './editors.ts';
import { reportSlider, setPluginMode } from './plugins.ts';
import { actualPort } from './server.ts';

/** What the bridge needs to know of the windows. */
export interface ControllerHost {
  /** Undefined while another application has the focus. */
  focusedPageId(): number | undefined;
  /** Whenever a window gains or loses the focus, or closes. */
  onFocusChange(listener: () => void): void;
}

export function registerLoupedeckIPC(host: ControllerHost): void {
  host.onFocusChange(() => followFocus(host.focusedPageId()));
  listen('loupedeckNotifyMode', (_sender, { mode }) => setPluginMode(mode));
  listen('loupedeckNotifySlider', (_sender, slider) => reportSlider(slider));
  listen('loupedeckSetEditActive', (sender, { active }) => {
    setEditActive(sender, active);
    if (sender.id === host.focusedPageId()) followFocus(sender.id);
  });
  handle('loupedeckGetPort', actualPort);
}
