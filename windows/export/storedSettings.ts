// The export settings are kept twice: in the window, which reads them at once, and in the library, which outlasts it.
import { mapValues } from 'es-toolkit';
import {
  type ExportSettings,
  type ExportSettingsOptions,
  exportSettings,
  mergeExportSettings,
} from '../../common/export/exportSettings.ts';

const STORAGE_KEYS: Record<keyof ExportSettings, string> = {
  outputDir: 'kivoma-export-last-dir',
  resolution: 'kivoma-export-res',
  customPx: 'kivoma-export-custom-px',
  format: 'kivoma-export-format',
  quality: 'kivoma-export-quality',
  targetSizeMb: 'kivoma-export-target-size-mb',
  sameName: 'kivoma-export-same-name',
  target: 'kivoma-export-target',
};

export function readStoredExportSettings(options: ExportSettingsOptions = {}): ExportSettings {
  const texts = mapValues(STORAGE_KEYS, (key) => localStorage.getItem(key) ?? '');
  const stored = {
    ...texts,
    customPx: Number.parseInt(texts.customPx, 10),
    targetSizeMb: Number.parseFloat(texts.targetSizeMb),
    sameName: texts.sameName === 'true',
  };
  return mergeExportSettings(stored, options);
}

/**
 * The settings of the last export, for files that are queued without a dialog. They go with the files: while these
 * wait, the dialog may store other settings. Null when no folder was chosen yet; the queue then asks for one.
 */
export function lastExportSettings(): ExportSettings | null {
  const settings = readStoredExportSettings();
  return settings.target === 'folder' && !settings.outputDir ? null : settings;
}

/** Without a base, what is stored in the window fills the gaps. */
const mergeOverStored = (input: unknown, options: ExportSettingsOptions) =>
  mergeExportSettings(input, { ...options, base: options.base ?? readStoredExportSettings(options) });

/** Stores settings in the window only. */
export function writeStoredExportSettings(
  input: unknown,
  options: ExportSettingsOptions = {},
): ExportSettings {
  const settings = mergeOverStored(input, options);
  for (const field of exportSettings.keys) localStorage.setItem(STORAGE_KEYS[field], String(settings[field]));
  return settings;
}

/** From the library; null when it holds none. */
export async function loadSavedExportSettings(
  options: ExportSettingsOptions = {},
): Promise<ExportSettings | null> {
  const saved = await window.vexaAPI.exportGetSettings();
  return saved == null ? null : mergeOverStored(saved, options);
}

/** Stores settings in the window and in the library. The window keeps them also when the library fails. */
export async function persistExportSettings(
  input: unknown,
  options: ExportSettingsOptions = {},
): Promise<ExportSettings> {
  const settings = writeStoredExportSettings(input, options);
  const answer = await window.vexaAPI.exportSetSettings(settings);
  if (!answer.ok) throw new Error('Failed to update export settings');
  return settings;
}

/** Copies the library's settings into the window, and answers them. Null when the window keeps its own. */
export async function adoptSavedExportSettings(
  options: ExportSettingsOptions = {},
  signal?: AbortSignal,
): Promise<ExportSettings | null> {
  try {
    const saved = await loadSavedExportSettings(options);
    return saved && !signal?.aborted ? writeStoredExportSettings(saved, options) : null;
  } catch (error) {
    console.warn('[export] the saved settings could not be read:', error);
    return null;
  }
}
