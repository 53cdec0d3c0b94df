import type { Outcome } from '../../common/base/outcome.ts';
import type { DisplaySnapshot, WorkspaceApplyResult, WorkspaceEntry } from '../../common/shell/workspace.ts';
import { request, signal } from './kinds.ts';

export const workspaces = {
  workspaceList: request<[], WorkspaceEntry[]>('workspace:list'),
  workspaceSave: request<[name: string], Outcome<{ ok: true; entry: WorkspaceEntry }>>('workspace:save'),
  workspaceApply: request<[id: string], WorkspaceApplyResult>('workspace:apply'),
  workspaceDelete: request<[id: string], { ok: boolean }>('workspace:delete'),
  workspaceRename: request<[id: string, name: string], { ok: boolean; error?: string }>('workspace:rename'),
  workspaceCurrentDisplays: request<[], DisplaySnapshot[]>('workspace:current-displays'),
  workspaceListPriorities: request<[], { id: string; name: string }[]>('workspace:list-priorities'),
  workspaceSetPriority: request<[id: string, on: boolean], Outcome>('workspace:set-priority'),
  workspaceCyclePriority: request<[], WorkspaceApplyResult>('workspace:cycle-priority'),

  onWorkspaceChanged: signal('workspace:changed'),
};
