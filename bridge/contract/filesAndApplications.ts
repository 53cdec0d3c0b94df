/*
 * Declares how a window has files shown or opened in other applications, and how the list of those
 * applications is read and stored. `showInFinder` is a notice, so its caller learns of no result.
 */
import type { ExternalApp } from '../../common/settings/externalApp.ts';
import { notice, request } from './kinds.ts';

export const filesAndApplications = {
  showInFinder: notice<[filePath: string]>('show-in-finder'),
  openExternal: request<[filePath: string], void>('open-external'),
  getExternalApps: request<[], ExternalApp[]>('get-external-apps'),
  setExternalApps: request<[apps: ExternalApp[]], void>('set-external-apps'),
  openWithExternalApp: request<[appPath: string, filePaths: string[]], void>('open-with-external-app'),
  selectAppPath: request<[], string | null>('select-app-path'),
};
