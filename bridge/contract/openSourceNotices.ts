import { request } from './kinds.ts';

export const openSourceNotices = {
  readLicenseText: request<[id: string], string | null>('read-license-text'),
};
