// The layouts that the user has saved, and those of them that one button steps through.
import { randomUUID } from 'node:crypto';
import { broadcastAll } from '../../../bridge/main/index.ts';
import type { Outcome } from '../../../common/base/outcome.ts';
import type { WorkspaceData, WorkspaceEntry } from '../../../common/shell/workspace.ts';
import { getSetting, readJsonSetting, setSetting } from '../../store/index.ts';
import { isWorkspace } from './storedLayouts.ts';

const WORKSPACES = 'workspaces';
const PINNED_IDS = 'workspace:priorities';
const LAST_STEPPED_TO = 'workspace:lastAppliedPriority';
const MOST_PINNED = 3;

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
  setSetting(PINNED_IDS, JSON.stringify(pinnedIds().filter((pinned) => pinned !== id)));
  store(WORKSPACES, others);
  return true;
}

/** In the order in which they were pinned. */
export function pinnedWorkspaces(): WorkspaceEntry[] {
  const workspaces = listWorkspaces();
  return pinnedIds().flatMap((id) => workspaces.find((workspace) => workspace.id === id) ?? []);
}

export function setPinned(id: string, isPinned: boolean): Outcome {
  if (!listWorkspaces().some((workspace) => workspace.id === id))
    return { ok: false, error: 'Workspace not found' };
  const ids = pinnedIds();
  if (ids.includes(id) === isPinned) return { ok: true };
  if (isPinned && ids.length >= MOST_PINNED)
    return { ok: false, error: `Max ${MOST_PINNED} priority workspaces` };
  store(PINNED_IDS, isPinned ? [...ids, id] : ids.filter((pinned) => pinned !== id));
  return { ok: true };
}

/** Steps on to the pinned workspace after the one that was stepped to before; after the last comes the first. */
export function nextPinned(): WorkspaceEntry | undefined {
  const pinned = pinnedWorkspaces();
  const before = getSetting(LAST_STEPPED_TO);
  const next = pinned[(pinned.findIndex(({ id }) => id === before) + 1) % pinned.length];
  if (next) setSetting(LAST_STEPPED_TO, next.id);
  return next;
}

function pinnedIds(): string[] {
  const stored = readJsonSetting(PINNED_IDS);
  return Array.isArray(stored) ? stored.filter((id) => typeof id === 'string') : [];
}

function store(key: string, value: unknown): void {
  setSetting(key, JSON.stringify(value));
  broadcastAll('onWorkspaceChanged');
}
