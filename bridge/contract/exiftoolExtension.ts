/*
 * Declares the requests that switch the ExifTool extension on or off and that ask for the tool's
 * path, version and availability.
 */
import { request } from './kinds.ts';

export interface ExiftoolStatus {
  path: string | null;
  version: string | null;
  available: boolean;
}

export const exiftoolExtension = {
  exiftoolExtGetEnabled: request<[], boolean>('exiftool-ext:get-enabled'),
  exiftoolExtSetEnabled: request<[enabled: boolean], { ok: true }>('exiftool-ext:set-enabled'),
  exiftoolExtGetStatus: request<[], ExiftoolStatus>('exiftool-ext:get-status'),
};
