/*
 * Keeps the port choice and the export settings in the settings store. Values are normalized both
 * when saved and when read, so readers never get an entry as it was stored.
 */
import {
  normalizeRemoteExportSettings,
  normalizeRemoteWebPort,
  type RemoteExportSettings,
  type RemotePortSettings,
} from '../../common/remote/remoteWeb.ts';
import { getSetting, readJsonSetting, setSetting } from '../store/index.ts';

const PORT_MODE_KEY = 'remote-web-port-mode';
const PORT_KEY = 'remote-web-port';
const EXPORT_KEY = 'remote-web-export-settings';

/**
 * Anything but 'manual', also a missing value, means 'auto'.
 */
const portModeOf = (value: unknown) => (value === 'manual' ? value : 'auto');

export function readRemoteWebPortSettings(): RemotePortSettings {
  return { mode: portModeOf(getSetting(PORT_MODE_KEY)), port: normalizeRemoteWebPort(getSetting(PORT_KEY)) };
}

/**
 * A missing port keeps the stored one, but a missing mode falls back to 'auto'.
 */
export function saveRemoteWebPortSettings({ mode, port }: Partial<RemotePortSettings>): RemotePortSettings {
  setSetting(PORT_MODE_KEY, portModeOf(mode));
  setSetting(PORT_KEY, String(normalizeRemoteWebPort(port ?? getSetting(PORT_KEY))));
  return readRemoteWebPortSettings();
}

export const readRemoteExportSettings = () => normalizeRemoteExportSettings(readJsonSetting(EXPORT_KEY));

export function saveRemoteExportSettings(input: unknown): RemoteExportSettings {
  const settings = normalizeRemoteExportSettings(input);
  setSetting(EXPORT_KEY, JSON.stringify(settings));
  return settings;
}
