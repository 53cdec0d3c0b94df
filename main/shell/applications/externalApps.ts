/*
 * Turns a stored value of unknown shape into a list of applications, dropping each entry that
 * lacks a name or path in text form.
 */
import type { ExternalApp } from '../../../common/settings/externalApp.ts';

/** The valid entries of the user's stored list. */
export function parseExternalApps(stored: unknown): ExternalApp[] {
  return Array.isArray(stored) ? stored.filter(isExternalApp) : [];
}

function isExternalApp(value: unknown): value is ExternalApp {
  // The test for null must come before `in`, which throws on null, whose type is 'object' too.
  return (
    typeof value === 'object' &&
    value !== null &&
    'name' in value &&
    typeof value.name === 'string' &&
    'path' in value &&
    typeof value.path === 'string'
  );
}
