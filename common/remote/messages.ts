/** The messages on the socket between the desktop and a phone, each one JSON text. */
import type { UnknownRecord } from '../base/json.ts';
import type { EditParams } from '../edit/editParams.ts';
import type { NormalizedPreview } from '../library/preview.ts';
import type { TransferResult } from '../organize/transfer.ts';
import type { RemoteFileId } from './library.ts';
import type { RemoteWebStatus } from './remoteWeb.ts';

/** Some or all sliders. `baseRotation90` counts all quarter turns of the picture, the camera's included. */
export type RemoteParams = Partial<EditParams> & { readonly baseRotation90?: number };

export type RemotePreviewState = Omit<NormalizedPreview, 'dataUrl'>;

/** Only these reasons change the stored crop. */
export const isRemoteCropReason = (reason: string | undefined) =>
  reason === 'reset' || reason === 'rotate' || reason?.startsWith('crop-') === true;

/** The reasons of a "set-params" control that shows the picture without its edit for a while, and changes nothing. */
export const SHOW_ORIGINAL = 'preview-original';
export const END_SHOW_ORIGINAL = 'preview-original-restore';

interface AboutFile {
  fileId: RemoteFileId;
  seq: number;
  /** Named in the answer. A message that is sent again because its answer was lost keeps its id. */
  messageId?: string;
}

interface FromPhone extends AboutFile {
  /** How long ago the user has made the change, which a lost connection may have held up. */
  ageMs?: number;
}

export type PhoneMessage = FromPhone &
  (
    | { type: 'select-file' }
    /** `crop` is a crop record for the crop actions, and holds the options of the others. */
    | { type: 'remote-control'; action: string; params?: RemoteParams; crop?: object; reason?: string }
    | { type: 'set-params'; params: RemoteParams; reason?: string }
    | { type: 'commit-params'; params: RemoteParams; crop?: object; reason?: string }
  );

/** A phone's message as the desktop has read it. */
export interface ReadPhoneMessage extends FromPhone {
  type: PhoneMessage['type'];
  action?: string;
  params: RemoteParams;
  /** The sliders as the phone has sent them. `params` lacks those that came too late. */
  givenParams: unknown;
  /** Whether the message only needs an answer: it was carried out before, or comes too late for that. */
  isSettled: boolean;
  crop?: UnknownRecord;
  reason?: string;
}

export interface RemoteOrganizeResult {
  ok: true;
  previewCount: number;
  previewErrors: string[];
  appliedCount: number;
  skippedCount: number;
  failedCount: number;
  deferredCount: number;
  errors: TransferResult['errors'];
  pendingLocalFiles: number;
  scannedFolders: string[];
  thumbnailQueued: number;
}

/** A phone sends it to hear whether the connection still works, and gets it back. */
export const PING = { type: 'ping' } as const;

export type DesktopMessage =
  | typeof PING
  | { type: 'hello'; app: string; status: RemoteWebStatus }
  | { type: 'edit-state'; fileId: RemoteFileId; params: RemoteParams; cropJson: string | null }
  /** `params` are the sliders that were taken over. */
  | ({ type: 'remote-control-accepted'; action: string; params?: RemoteParams } & AboutFile)
  | ({ type: 'params-accepted' } & AboutFile)
  | {
      type: 'params-updated';
      fileId: RemoteFileId;
      params: RemoteParams;
      /** Another phone, or an editor on the desktop. */
      source: 'remote-web' | 'pc';
      seq?: number;
      /** Missing when the crop is unchanged. */
      cropJson?: string | null;
    }
  | ({ type: 'params-commit-queued'; reason: string } & AboutFile)
  | ({ type: 'params-commit-saved'; reason: string; requestedAt?: number } & AboutFile)
  | { type: 'params-commit-failed'; fileId: RemoteFileId; error: string }
  /** The file has moved, and its id with it: an id stands for a path. */
  | { type: 'file-moved'; fileId: RemoteFileId; newFileId: RemoteFileId }
  /** The file is not in the library, or not any more. Nothing that the phone asks for it is done. */
  | { type: 'file-not-found'; fileId: RemoteFileId }
  /** The next frame on the socket is binary: the JPEG of this preview. */
  | ({
      type: 'preview-begin';
      source: 'pc';
      previewState: RemotePreviewState;
      params?: RemoteParams;
    } & AboutFile)
  | { type: 'organize-begin' }
  | { type: 'organize-complete'; result: RemoteOrganizeResult }
  | { type: 'organize-error'; error: string }
  | { type: 'export-queued'; count: number }
  /** What the desktop asks about an export, or null once that is answered. No export goes on meanwhile. */
  | { type: 'export-question'; question: string | null }
  | { type: 'rating-updated'; fileIds: RemoteFileId[]; rating: number }
  | { type: 'color-label-updated'; fileIds: RemoteFileId[]; colorId: number }
  | { type: 'custom-tags-updated'; fileIds: RemoteFileId[]; tagIds: string[] };
