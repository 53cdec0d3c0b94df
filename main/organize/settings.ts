import type { Outcome } from '../../common/base/outcome.ts';
import {
  DEFAULT_ORGANIZE_EXTENSIONS,
  normalizeAutoImportIntervalSeconds,
  type OrganizeSettings,
  organizeSettings,
} from '../../common/organize/organizeSettings.ts';
import { getSetting, inTransaction, setSetting } from '../store/index.ts';
import { validateRegisteredDest, validateSameVolume } from './validateDestination.ts';

const KEYS: Record<keyof OrganizeSettings, string> = {
  sourceFolder: 'organizeSourceFolder',
  extensions: 'organizeExtensions',
  driveEnabled: 'organizeDriveEnabled',
  driveDestFolder: 'organizeDriveDestFolder',
  localEnabled: 'organizeLocalEnabled',
  localDestFolder: 'organizeLocalDestFolder',
  autoImportEnabled: 'organizeAutoImportEnabled',
  autoImportIntervalSeconds: 'organizeAutoImportIntervalSeconds',
};

export function loadOrganizeSettings(): OrganizeSettings {
  const text = (field: keyof OrganizeSettings) => getSetting(KEYS[field]) ?? '';
  return {
    sourceFolder: text('sourceFolder'),
    extensions: parseExtensions(text('extensions')),
    driveEnabled: text('driveEnabled') === '1',
    driveDestFolder: text('driveDestFolder'),
    localEnabled: text('localEnabled') === '1',
    localDestFolder: text('localDestFolder'),
    autoImportEnabled: text('autoImportEnabled') === '1',
    autoImportIntervalSeconds: normalizeAutoImportIntervalSeconds(text('autoImportIntervalSeconds')),
  };
}

const parseExtensions = (stored: string) =>
  stored
    ? stored.split(',').flatMap((piece) => piece.trim().toLowerCase() || [])
    : DEFAULT_ORGANIZE_EXTENSIONS;

/** Stores nothing when a destination is refused. A channel that has none yet may be switched on. */
export function saveOrganizeSettings(given: OrganizeSettings): Outcome {
  const settings = organizeSettings.normalize(given);
  const allowed = validate(settings);
  if (!allowed.ok) return allowed;
  inTransaction(() => {
    for (const field of organizeSettings.keys) {
      const value = settings[field];
      // Flags become "1" and "0", and a list is joined by commas.
      setSetting(KEYS[field], String(typeof value === 'boolean' ? Number(value) : value));
    }
  });
  return allowed;
}

function validate(settings: OrganizeSettings): Outcome {
  const { sourceFolder, driveEnabled, driveDestFolder, localEnabled, localDestFolder } = settings;
  if (driveEnabled && sourceFolder && driveDestFolder) {
    const allowed = validateSameVolume(sourceFolder, driveDestFolder);
    if (!allowed.ok) return allowed;
  }
  return localEnabled && localDestFolder ? validateRegisteredDest(localDestFolder) : { ok: true };
}
