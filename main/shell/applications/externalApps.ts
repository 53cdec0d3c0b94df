import type { ExternalApp } from '../../../common/externalApp.ts';

/** The user's list as it is stored. A text that can't be read counts as an empty list. */
export function externalAppsIn(stored: string | null): ExternalApp[] {
  try {
    const apps: unknown = JSON.parse(stored || '[]');
    return Array.isArray(apps) ? apps.filter(isExternalApp) : [];
  } catch {
    return [];
  }
}

function isExternalApp(value: unknown): value is ExternalApp {
  return (
    typeof value === 'object' &&
    value !== null &&
    'name' in value &&
    typeof value.name === 'string' &&
    'path' in value &&
    typeof value.path === 'string'
  );
}
