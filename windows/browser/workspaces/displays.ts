import type { DisplaySnapshot, WorkspaceEntry } from '../../../common/shell/workspace.ts';
import type { Translate } from '../../i18n/index.ts';

/** Whether a workspace was saved with the displays that are connected now, wherever they stand. */
export function matchesCurrentEnv({ data }: WorkspaceEntry, current: readonly DisplaySnapshot[]): boolean {
  return (
    data.displays.length === current.length &&
    data.displays.every((saved) => current.some(({ id }) => id === saved.id))
  );
}

/** Workspaces saved for the current displays come first; within each group, the newest. */
export function sortWorkspaces(
  workspaces: readonly WorkspaceEntry[],
  current: readonly DisplaySnapshot[],
): WorkspaceEntry[] {
  const rank = (workspace: WorkspaceEntry) => Number(!matchesCurrentEnv(workspace, current));
  return workspaces.toSorted((one, other) => rank(one) - rank(other) || other.updatedAt - one.updatedAt);
}

export function formatDisplaySummary(displays: readonly DisplaySnapshot[], t: Translate): string {
  const texts = displays.map(({ label, bounds: { w, h } }) => `${label} (${w}×${h})`);
  const [display] = texts;
  if (!display) return t('workspace.noDisplayInfo');
  return texts.length === 1
    ? t('workspace.displayOne', { display })
    : t('workspace.displayMany', { count: texts.length, displays: texts.join(' + ') });
}
