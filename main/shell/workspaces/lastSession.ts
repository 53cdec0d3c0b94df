import type { WorkspaceData } from '../../../common/workspace.ts';
import { readUiStateSettings, setSetting } from '../../store/index.ts';
import { storedJson } from './storedJson.ts';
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
    const layout = storedJson<WorkspaceData>(LAST_SESSION);
    if (!layout) return;
    const { warnings } = applyLayout(layout);
    if (warnings.length > 0) console.warn('[lastSession] applied with warnings:', warnings);
  } catch (error) {
    console.error('[lastSession] restore failed', error);
  }
}
