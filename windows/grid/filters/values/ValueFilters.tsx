import { useMemo } from 'react';
import { getFilteredAndSortedFiles, useFileStore } from '../../../state/index.ts';
import { ValueFilterButton } from './ValueFilterButton.tsx';
import { VALUE_FILTERS } from './valueFilters.ts';

export function ValueFilters() {
  const files = useFileStore(getFilteredAndSortedFiles);
  // Only clips have a frame rate. In all other fields, files without a value can be chosen too, so any file will do.
  const hasClips = useMemo(() => files.some(({ mediaType }) => mediaType === 'movie'), [files]);
  return VALUE_FILTERS.map((filter) => (
    <ValueFilterButton
      key={filter.field}
      filter={filter}
      hasValues={filter.field === 'fps' ? hasClips : files.length > 0}
    />
  ));
}
