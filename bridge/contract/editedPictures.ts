import type { Outcome } from '../../common/base/outcome.ts';
import { request } from './kinds.ts';

/** The stored picture of an edited still that the viewer shows. */
export interface EditedPreview {
  ok: true;
  path: string;
  /** A file address that changes whenever the picture does. */
  url: string;
  mtimeMs: number;
}

/** The pictures that windows draw of saved edits. They belong to display paths, and travel as Base64 texts of JPEG files. */
export const editedPictures = {
  exportSaveEditedThumb: request<[originalPath: string, thumbB64: string], Outcome>(
    'export:save-edited-thumb',
  ),
  exportSaveEditedPreview: request<[originalPath: string, previewB64: string], Outcome<EditedPreview>>(
    'export:save-edited-preview',
  ),
  exportGetEditedPreview: request<[originalPath: string], EditedPreview | { ok: false }>(
    'export:get-edited-preview',
  ),
  exportDeleteEditedPreview: request<[originalPath: string], Outcome>('export:delete-edited-preview'),
};
