import { handle } from '../../../bridge/main/index.ts';
import type { Outcome } from '../../../common/base/outcome.ts';
import type { WorkspaceApplyResult, WorkspaceEntry } from '../../../common/shell/workspace.ts';
import {
  deleteWorkspace,
  listPriorityWorkspaces,
  listWorkspaces,
  nextPriorityWorkspace,
  renameWorkspace,
  saveWorkspace,
  setWorkspacePriority,
} from './savedWorkspaces.ts';
import { applyWorkspaceData, captureCurrentWorkspaceData, getCurrentDisplays } from './windowLayout.ts';

export { restoreLastSession, saveLastSession } from './lastSession.ts';

const NAME_REQUIRED = { ok: false, error: 'Name required' } as const;

export function registerWorkspaceIPC(): void {
  handle('workspaceCurrentDisplays', getCurrentDisplays);
  handle('workspaceList', listWorkspaces);
  handle('workspaceSave', (_sender, name) => save(trimmed(name)));
  handle('workspaceRename', (_sender, id, given) => {
    const name = trimmed(given);
    return name ? { ok: renameWorkspace(id, name) } : NAME_REQUIRED;
  });
  handle('workspaceDelete', (_sender, id) => ({ ok: deleteWorkspace(id) }));
  handle('workspaceApply', (_sender, id) => {
    const workspace = listWorkspaces().find((entry) => entry.id === id);
    return workspace ? applyWorkspaceData(workspace.data) : failed('Workspace not found');
  });

  handle('workspaceListPriorities', () => listPriorityWorkspaces().map(({ id, name }) => ({ id, name })));
  handle('workspaceSetPriority', (_sender, id, isPinned) => setWorkspacePriority(id, isPinned));
  handle('workspaceCyclePriority', () => {
    const next = nextPriorityWorkspace();
    return next ? { ...applyWorkspaceData(next.data), appliedId: next.id } : failed('No priority workspaces');
  });
}

function save(name: string): Outcome<{ ok: true; entry: WorkspaceEntry }> {
  if (!name) return NAME_REQUIRED;
  const layout = captureCurrentWorkspaceData();
  if (!layout) return { ok: false, error: 'Capture failed' };
  return { ok: true, entry: saveWorkspace(name, layout) };
}

const trimmed = (name: unknown) => (typeof name === 'string' ? name.trim() : '');
const failed = (warning: string): WorkspaceApplyResult => ({ ok: false, warnings: [warning] });
