// The layouts that the user has saved, and the pinned (priority) ones that one button cycles through.
import { randomUUID } from 'node:crypto';
import { broadcastAll } from '../../../bridge/main/index.ts';
import type { Outcome } from '../../../common/base/outcome.ts';
import type { WorkspaceData, WorkspaceEntry } from '../../../common/shell/workspace.ts';
import { getSetting, readJsonSetting, setSetting } from '../../store/index.ts';
import { isWorkspace } from './storedLayouts.ts';

const WORKSPACES = 'workspaces';
const PRIORITY_IDS = 'workspace:priorities';
const LAST_APPLIED_PRIORITY = 'workspace:lastAppliedPriority';
const MAX_PRIORITY_WORKSPACES = 3;

export function listWorkspaces(): WorkspaceEntry[] {
  const stored = readJsonSetting(WORKSPACES);
  return Array.isArray(stored) ? stored.filter(isWorkspace) : [];
}

/** A name that is in use keeps its workspace and gets the new layout. */
export function saveWorkspace(name: string, data: WorkspaceData): WorkspaceEntry {
  const workspaces = listWorkspaces();
  const now = Date.now();
  const index = workspaces.findIndex((workspace) => workspace.name === name);
  const before = workspaces[index] ?? { id: randomUUID(), name, createdAt: now };
  const saved = { ...before, updatedAt: now, data };
  store(WORKSPACES, index < 0 ? [...workspaces, saved] : workspaces.with(index, saved));
  return saved;
}

/** Answers false when there is no such workspace. */
export function renameWorkspace(id: string, name: string): boolean {
  const workspaces = listWorkspaces();
  const workspace = workspaces.find((candidate) => candidate.id === id);
  if (!workspace) return false;
  Object.assign(workspace, { name, updatedAt: Date.now() });
  store(WORKSPACES, workspaces);
  return true;
}

/** Answers false when there is no such workspace. */
export function deleteWorkspace(id: string): boolean {
  const workspaces = listWorkspaces();
  const others = workspaces.filter((workspace) => workspace.id !== id);
  if (others.length === workspaces.length) return false;
  setSetting(PRIORITY_IDS, JSON.stringify(readPriorityIds().filter((pinned) => pinned !== id)));
  store(WORKSPACES, others);
  return true;
}

/** In the order in which they were pinned. */
export function listPriorityWorkspaces(): WorkspaceEntry[] {
  const workspaces = listWorkspaces();
  return readPriorityIds().flatMap((id) => workspaces.find((workspace) => workspace.id === id) ?? []);
}

export function setWorkspacePriority(id: string, isPinned: boolean): Outcome {
  if (!listWorkspaces().some((workspace) => workspace.id === id))
    return { ok: false, error: 'Workspace not found' };
  const ids = readPriorityIds();
  if (ids.includes(id) === isPinned) return { ok: true };
  if (isPinned && ids.length >= MAX_PRIORITY_WORKSPACES)
    return { ok: false, error: `Max ${MAX_PRIORITY_WORKSPACES} priority workspaces` };
  store(PRIORITY_IDS, isPinned ? [...ids, id] : ids.filter((pinned) => pinned !== id));
  return { ok: true };
}

/** Advances to the pinned workspace after the one applied last; after the last comes the first. */
export function nextPriorityWorkspace(): WorkspaceEntry | undefined {
  const pinned = listPriorityWorkspaces();
  const before = getSetting(LAST_APPLIED_PRIORITY);
  const next = pinned[(pinned.findIndex(({ id }) => id === before) + 1) % pinned.length];
  if (next) setSetting(LAST_APPLIED_PRIORITY, next.id);
  return next;
}

function readPriorityIds(): string[] {
  const stored = readJsonSetting(PRIORITY_IDS);
  return Array.isArray(stored) ? stored.filter((id) => typeof id === 'string') : [];
}

function store(key: string, value: unknown): void {
  setSetting(key, JSON.stringify(value));
  broadcastAll('onWorkspaceChanged');
}
