import type { UnknownRecord } from '../base/json.ts';
import type { EditParams } from '../edit/editParams.ts';
import { type ExportSettings, mergeExportSettings } from '../export/exportSettings.ts';

/** The server for phones. */
export interface RemoteWebStatus {
  running: boolean;
  port: number | null;
  portMode: RemotePortSettings['mode'];
  url: string | null;
  host: string;
  localUrl: string | null;
  localHost: string;
  clientCount: number;
}

export interface RemotePortSettings {
  mode: 'auto' | 'manual';
  port: number;
}

/** For exports that are asked for on a phone; always named after the shot. */
export type RemoteExportSettings = ExportSettings;

export interface RemoteAuthSettings {
  enabled: boolean;
  /** Whether a password is asked of everybody or only from outside the local network. */
  mode: 'always' | 'outside';
  passwordSet: boolean;
  effective: boolean;
}

export interface RemoteAuthChange {
  enabled?: boolean;
  mode?: RemoteAuthSettings['mode'];
  password?: string;
  clearPassword?: boolean;
}

/** An edit made on a phone, for the hidden window that renders it. */
export interface RemoteWebControl {
  filePath: string;
  action: string;
  params?: Partial<EditParams>;
  /** A crop record for the crop actions, and the options of the others. */
  crop?: UnknownRecord;
  reason?: string;
  seq: number;
}

export const REMOTE_WEB_DEFAULT_PORT = 3200;
export const REMOTE_WEB_PORTS = { min: 1024, max: 65_535 };

export function normalizeRemoteWebPort(value: unknown): number {
  const port = Number(value);
  const isAllowed = Number.isInteger(port) && port >= REMOTE_WEB_PORTS.min && port <= REMOTE_WEB_PORTS.max;
  return isAllowed ? port : REMOTE_WEB_DEFAULT_PORT;
}

export function normalizeRemoteExportSettings(input: unknown): RemoteExportSettings {
  const settings = mergeExportSettings(input);
  return { ...settings, outputDir: settings.outputDir.trim(), sameName: false };
}
