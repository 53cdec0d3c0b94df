import type { RemoteFileItem } from '../../common/remote/library.ts';
import { createState } from './state.ts';

export type Mode = 'library' | 'preview' | 'edit';

/** `file` is the photo that was opened last; back in the library, its card keeps a mark. */
export const screen = createState<{ mode: Mode; file: RemoteFileItem | null }>({
  mode: 'library',
  file: null,
});

export const isLibraryMode = () => screen.mode === 'library';
export const isPreviewMode = () => screen.mode === 'preview';
export const isEditMode = () => screen.mode === 'edit';
