import type {
  RemoteAuthChange,
  RemoteAuthSettings,
  RemoteExportSettings,
  RemotePortSettings,
  RemoteWebControl,
  RemoteWebStatus,
} from '../../common/remote/remoteWeb.ts';
import { event, notice, request, shapedNotice } from './kinds.ts';

export const remoteWeb = {
  remoteWebStatus: request<[], RemoteWebStatus>('remote-web:status'),
  remoteWebStart: request<[], RemoteWebStatus>('remote-web:start'),
  remoteWebStop: request<[], RemoteWebStatus>('remote-web:stop'),

  /** Settings are answered as they were stored. */
  remoteWebExportGetSettings: request<[], RemoteExportSettings>('remote-web:export-settings:get'),
  remoteWebExportSetSettings: request<[settings: RemoteExportSettings], RemoteExportSettings>(
    'remote-web:export-settings:set',
  ),
  remoteWebAuthGetSettings: request<[], RemoteAuthSettings>('remote-web:auth-settings:get'),
  remoteWebAuthSetSettings: request<[change: RemoteAuthChange], RemoteAuthSettings>(
    'remote-web:auth-settings:set',
  ),
  remoteWebPortGetSettings: request<[], RemotePortSettings>('remote-web:port-settings:get'),
  remoteWebPortSetSettings: request<[settings: RemotePortSettings], RemotePortSettings>(
    'remote-web:port-settings:set',
  ),

  remoteWebPushEditParams: shapedNotice<
    [filePath: string, paramsJson: string, cropJson?: string | null],
    [filePath: string, paramsJson: string, cropJson: string | null]
  >('remote-web:push-edit-params', (filePath, paramsJson, cropJson) => [
    filePath,
    paramsJson,
    cropJson ?? null,
  ]),
  remoteWebPushPreview:
    notice<[filePath: string, previewB64: string, paramsJson: string]>('remote-web:push-preview'),

  /** The files that phones have selected for editing. Only these are pushed. */
  remoteWebSelectedFiles: request<[], string[]>('remote-web:selected-files'),
  onRemoteWebSelectedFiles: event<string[]>('remote-web:selected-files-changed'),

  /** The hidden editor gets one control each time that it has said that it is idle. */
  remoteWebWorkerIdle: notice<[]>('remote-web:worker-idle'),
  onRemoteWebControl: event<RemoteWebControl>('remote-web:control'),
};
