import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { addPage } from '../../../bridge/main/index.ts';
import type { WorkspaceData } from '../../../common/shell/workspace.ts';
import { makeTemporaryFolder } from '../../../common/testing/temporaryFolder.ts';
import { closeLibrary, openLibrary, setSetting } from '../../store/index.ts';
import { setUserDataFolder } from '../../userDataFolder.ts';
import {
  deleteWorkspace,
  listPriorityWorkspaces,
  listWorkspaces,
  nextPriorityWorkspace,
  renameWorkspace,
  saveWorkspace,
  setWorkspacePriority,
} from './savedWorkspaces.ts';

const push = vi.fn();
addPage({ id: 1, kind: 'main', isDestroyed: () => false, send: push });

let userData: string;
beforeEach(() => {
  userData = makeTemporaryFolder();
  setUserDataFolder(userData);
  openLibrary();
  push.mockClear();
});
afterEach(() => closeLibrary());

const layoutAt = (x: number): WorkspaceData => ({
  main: { displayId: 1, x, y: 0, w: 800, h: 600 },
  displays: [],
});
const save = (name: string, x = 0) => saveWorkspace(name, layoutAt(x)).id;
const names = () => listWorkspaces().map(({ name }) => name);
/** How often the windows heard of a change since the last look. */
const pushes = () => push.mock.calls.splice(0).length;

it('saves over the first workspace of that name, in its place', () => {
  const [first, second] = [save('Cull'), save('Edit')];
  renameWorkspace(second, 'Cull');
  const [{ createdAt } = { createdAt: 0 }] = listWorkspaces();
  expect(save('Cull', 50)).toBe(first);
  expect(listWorkspaces()).toMatchObject([
    { id: first, name: 'Cull', createdAt, data: layoutAt(50) },
    { id: second, name: 'Cull', data: layoutAt(0) },
  ]);
});

it('tells the windows once of each change, and of nothing else', () => {
  const id = save('Cull');
  expect(pushes()).toBe(1);
  expect([setWorkspacePriority(id, true), pushes()]).toEqual([{ ok: true }, 1]);
  expect([setWorkspacePriority(id, true), pushes()]).toEqual([{ ok: true }, 0]);
  expect([renameWorkspace(id, 'Edit'), pushes()]).toEqual([true, 1]);
  expect([renameWorkspace('gone', 'Edit'), pushes()]).toEqual([false, 0]);
  expect([deleteWorkspace(id), pushes()]).toEqual([true, 1]);
  expect([deleteWorkspace(id), pushes()]).toEqual([false, 0]);
  expect(listPriorityWorkspaces()).toEqual([]);
  expect(setWorkspacePriority(id, true)).toEqual({ ok: false, error: 'Workspace not found' });
});

it('steps through at most three pinned workspaces', () => {
  const [a, b, c, d] = [save('A'), save('B'), save('C'), save('D')];
  expect(nextPriorityWorkspace()).toBeUndefined();
  for (const id of [c, a, b]) setWorkspacePriority(id, true);
  expect(setWorkspacePriority(d, true)).toEqual({ ok: false, error: 'Max 3 priority workspaces' });

  const step = () => nextPriorityWorkspace()?.name;
  expect([step(), step(), step(), step(), step()]).toEqual(['C', 'A', 'B', 'C', 'A']);
  setWorkspacePriority(a, false);
  expect([step(), step()]).toEqual(['C', 'B']);
});

it.each(['', '{"a":', '{"a":1}', 'null', '[null, {"id": "a", "name": "Cull"}]'])(
  'reads %j as no workspaces',
  (stored) => {
    setSetting('workspaces', stored);
    setSetting('workspace:priorities', stored);
    expect([names(), listPriorityWorkspaces()]).toEqual([[], []]);
  },
);
