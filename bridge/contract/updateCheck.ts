import type { AppUpdateStatus } from '../../common/shell/appUpdate.ts';
import { request } from './kinds.ts';

export const updateCheck = {
  appUpdateCheck: request<[], AppUpdateStatus>('app-update:check'),
  /** Answers whether the address is one of the maker's and was opened. */
  appUpdateOpenDownload: request<[url: string], boolean>('app-update:open-download'),
  appUpdateSkipVersion: request<[version: string], void>('app-update:skip-version'),
  appUpdateNotificationsEnabled: request<[], boolean>('app-update:notifications-enabled'),
  appUpdateSetNotificationsEnabled: request<[enabled: boolean], void>('app-update:set-notifications-enabled'),
};
