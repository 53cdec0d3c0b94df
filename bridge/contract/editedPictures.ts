import type { Outcome } from '../../common/base/outcome.ts';
import { event, request } from './kinds.ts';

/** The stored picture of an edited still that the viewer shows. */
export interface EditedPreview {
  ok: true;
  path: string;
  /** A file address that changes whenever the picture does. */
  url: string;
  /** When it was drawn. */
  mtimeMs: number;
  /** Whether the thumbnail shows the same edit. True also for an edit variant, which has no thumbnail of its own. */
  hasThumbnail: boolean;
}

/**
 * The pictures that windows draw of saved edits. They belong to display paths, and travel as Base64 texts of JPEG files.
 * Each is stored with the `updatedAt` of the edit that it shows, and found only while that edit is the stored one.
 */
export const editedPictures = {
  exportSaveEditedThumb: request<[originalPath: string, thumbB64: string, editedAt: number], Outcome>(
    'export:save-edited-thumb',
  ),
  exportSaveEditedPreview: request<
    [originalPath: string, previewB64: string, editedAt: number],
    Outcome<EditedPreview>
  >('export:save-edited-preview'),
  exportGetEditedPreview: request<[originalPath: string], EditedPreview | { ok: false }>(
    'export:get-edited-preview',
  ),
  exportDeleteEditedPreview: request<[originalPath: string], Outcome>('export:delete-edited-preview'),
  /** A photo has changed: its new thumbnail lacks the edit that the old one showed. */
  onEditedThumbnailLost: event<string>('edited-thumbnail-lost'),
};
