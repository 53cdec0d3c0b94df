import type { WorkspaceData, WorkspaceEntry } from '../../../common/shell/workspace.ts';

/** Whether a stored value can be read as a layout. */
export function isWorkspaceData(value: unknown): value is WorkspaceData {
  return (
    isRecord(value) &&
    isPlacement(value.main) &&
    (value.secondary === undefined || isPlacement(value.secondary)) &&
    Array.isArray(value.displays)
  );
}

export function isWorkspace(value: unknown): value is WorkspaceEntry {
  return (
    isRecord(value) &&
    typeof value.id === 'string' &&
    typeof value.name === 'string' &&
    isWorkspaceData(value.data)
  );
}

const isPlacement = (value: unknown) =>
  isRecord(value) && ['x', 'y', 'w', 'h'].every((side) => typeof value[side] === 'number');

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;
