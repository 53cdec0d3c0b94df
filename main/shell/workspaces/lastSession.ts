import { readJsonSetting, readUiStateSettings, setSetting } from '../../store/index.ts';
import { isLayout } from './storedLayouts.ts';
import { applyLayout, currentLayout } from './windowLayout.ts';

const LAST_SESSION = 'workspace:lastSession';

/** Without a main window, the session before stays the last one. */
export function saveLastSession(): void {
  const layout = currentLayout();
  if (layout) setSetting(LAST_SESSION, JSON.stringify(layout));
}

/** Puts the windows back where the last session left them, when the user wants that. */
export function restoreLastSession(): void {
  try {
    if (!readUiStateSettings().restoreLastSession) return;
    const layout = readJsonSetting(LAST_SESSION);
    if (layout === null) return;
    if (!isLayout(layout)) throw new Error('What is stored is no layout');
    const { warnings } = applyLayout(layout);
    if (warnings.length > 0) console.warn('[lastSession] applied with warnings:', warnings);
  } catch (error) {
    console.error('[lastSession] restore failed', error);
  }
}
