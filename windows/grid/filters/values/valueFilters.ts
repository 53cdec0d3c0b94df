import type { FileMetadata } from '../../../../common/fileMetadata.ts';
import type { FileEntry } from '../../../../common/mediaFile.ts';
import type { LabelKey } from '../../../i18n/index.ts';
import { type FilterState, getColorCategory } from '../../../state/index.ts';

type FieldName = 'codec' | 'colorCategory' | 'cameraModel' | 'lens' | 'profile' | 'resolution' | 'fps';

/** A filter that offers the values of the library's files. */
export interface ValueFilter {
  field: FieldName & keyof FilterState;
  label: LabelKey;
  read: (file: FileEntry, metadata: FileMetadata | undefined) => string | null | undefined;
}

export const VALUE_FILTERS: readonly ValueFilter[] = [
  { field: 'codec', label: 'filters.codec', read: (_, metadata) => metadata?.codec },
  { field: 'colorCategory', label: 'filters.color', read: getColorCategory },
  { field: 'cameraModel', label: 'filters.camera', read: (_, metadata) => metadata?.cameraModel },
  { field: 'lens', label: 'filters.lens', read: (_, metadata) => metadata?.lensModel },
  { field: 'profile', label: 'filters.profile', read: (_, metadata) => metadata?.profile },
  { field: 'resolution', label: 'filters.resolution', read: (_, metadata) => metadata?.resolution },
  { field: 'fps', label: 'filters.fps', read: (_, metadata) => metadata?.fps },
];
