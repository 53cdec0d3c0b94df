import { nameOf } from '../../../common/base/paths.ts';
import type { ExternalApp } from '../../../common/settings/externalApp.ts';

export const EMPTY_APP: ExternalApp = { name: '', path: '' };

export const placeholderOf = (row: number) => `App ${row + 1}`;

/** The list with a changed row. Rows before it that are missing become empty ones. */
export function withRow(
  apps: readonly ExternalApp[],
  row: number,
  change: Partial<ExternalApp>,
): ExternalApp[] {
  const filled = Array.from({ length: Math.max(apps.length, row + 1) }, (_, at) => apps[at] ?? EMPTY_APP);
  return filled.map((app, at) => (at === row ? { ...app, ...change } : app));
}

/** A row without a name is called after its program. */
export function withProgram(apps: readonly ExternalApp[], row: number, path: string): ExternalApp[] {
  const name = apps[row]?.name || nameOf(path).replace('.app', '').replace('.exe', '') || placeholderOf(row);
  return withRow(apps, row, { name, path });
}

export const registeredApps = (apps: readonly ExternalApp[]) => apps.filter(({ path }) => path !== '');
