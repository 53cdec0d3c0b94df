/** The addresses that the server for phones answers, with what is sent to each and what comes back. */

import type { UnknownRecord } from '../base/json.ts';
import type {
  RemoteFileId,
  RemoteFileMeta,
  RemoteFilterAnswer,
  RemoteLibraryListing,
  RemoteThumbMeta,
} from './library.ts';
import type { RemoteOrganizeResult } from './messages.ts';
import type { RemoteAuthSettings, RemoteWebStatus } from './remoteWeb.ts';

export const REMOTE_WEB_PATH = '/kivoma';
export const REMOTE_SOCKET_PATH = '/ws';
export const REMOTE_MANIFEST_PATH = '/manifest.webmanifest';
export const REMOTE_ICON_PATH = '/api/app-icon.png';

/** The body of every answer with a status of 400 or more. */
export interface RemoteRefusal {
  ok: false;
  error: string;
  /** With 401, on any route but the login. */
  authRequired?: true;
}

export interface RemoteLoginStatus {
  ok: true;
  mode: RemoteAuthSettings['mode'];
  configured: boolean;
  /** Whether this client needs the password. */
  required: boolean;
  outside: boolean;
  authenticated: boolean;
  /**
   * After wrong passwords, answers to a login are delayed. This is how long the answer to the last attempt still takes.
   */
  waitMs?: number;
}

/** What GET answers. A path that ends with a slash is followed by a file's id. */
export interface RemoteAnswers {
  '/api/status': RemoteWebStatus;
  '/api/auth/status': RemoteLoginStatus;
  /** Query: folder, sort, filters (JSON). */
  '/api/files': RemoteLibraryListing;
  /** Query: folder, filters (JSON). */
  '/api/filter-options': RemoteFilterAnswer;
  '/api/thumbnail-meta/': { ok: true } & RemoteThumbMeta;
  '/api/file-meta/': RemoteFileMeta;
  '/api/edit/': { ok: true; params: UnknownRecord; cropJson: string | null };
}

interface Files {
  fileIds: RemoteFileId[];
}
type Echoed<Body> = { body: Body; answer: { ok: true } & Body };

/** What POST takes and answers. */
export interface RemoteActions {
  '/api/auth/login': {
    body: { password: string };
    answer: { ok: true; required: boolean; authenticated: true };
  };
  '/api/organize/run': { body: undefined; answer: RemoteOrganizeResult };
  '/api/export/run': { body: Files; answer: { ok: true; count: number } };
  '/api/rating/set': Echoed<Files & { rating: number }>;
  '/api/color-label/set': Echoed<Files & { colorId: number }>;
  '/api/custom-tags/set': Echoed<Files & { tagIds: string[] }>;
}

/** Followed by a file's id. Answers a JPEG, or 202 while it is being made. */
export const REMOTE_THUMBNAIL_PATH = '/api/thumbnail/';
/** Followed by a file's id. With the query mode=crop-edit it answers the whole frame, not straightened. */
export const REMOTE_PREVIEW_PATH = '/api/preview/';

/** The headers of a preview, all decimal numbers; 1 and 0 are yes and no. */
export const PREVIEW_HEADERS = {
  sourceOrientation: 'x-kivo-source-orientation',
  pixelsUpright: 'x-kivo-pixels-upright',
  displayWidth: 'x-kivo-display-width',
  displayHeight: 'x-kivo-display-height',
  overlayRotation: 'x-kivo-overlay-rotation',
  overlaySwapAxes: 'x-kivo-overlay-swap-axes',
  renderedRotation: 'x-kivo-rendered-rotation',
  renderedBaseRotation90: 'x-kivo-rendered-base-rotation90',
  sourceRotation90: 'x-kivo-source-rotation90',
} as const;
