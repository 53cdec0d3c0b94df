import type { ExportSettings } from '../export/exportSettings.ts';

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
  params?: unknown;
  crop?: unknown;
  reason?: string;
  seq: number;
}
