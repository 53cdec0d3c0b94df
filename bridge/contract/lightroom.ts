import { event, request } from './kinds.ts';

export interface LightroomUploadProgress {
  /** Counts from 1. */
  current: number;
  total: number;
  fileName: string;
}

export interface LightroomUploadResult {
  success: boolean;
  uploadedCount: number;
  /** Files that were there already. */
  skippedCount: number;
  failedPaths: string[];
  skippedPaths: string[];
  /** Files that stay in the queue because Lightroom can't be reached. They count neither as sent nor as failed. */
  waitingPaths: string[];
  error?: string;
}

export const lightroom = {
  lightroomGetEnabled: request<[], boolean>('lightroom-get-enabled'),
  lightroomSetEnabled: request<[enabled: boolean], void>('lightroom-set-enabled'),
  lightroomGetApiKey: request<[], string>('lightroom-get-api-key'),
  lightroomSetApiKey: request<[apiKey: string], void>('lightroom-set-api-key'),
  lightroomGetStatus: request<[], { enabled: boolean; connected: boolean }>('lightroom-get-status'),
  lightroomConnect: request<[], { success: true } | { success: false; error: string }>('lightroom-connect'),
  lightroomDisconnect: request<[], void>('lightroom-disconnect'),
  lightroomUpload: request<[filePaths: string[]], LightroomUploadResult>('lightroom-upload'),
  lightroomGetPendingQueue: request<[], string[]>('lightroom-get-pending-queue'),

  /** Null when the upload has ended. */
  onLightroomUploadProgress: event<LightroomUploadProgress | null>('lightroom-upload-progress'),
};
