import { ArrowDown, ArrowUp } from 'lucide-react';
import { useI18n } from '../../i18n/index.ts';
import { useFileStore } from '../../state/index.ts';
import { IconButton, Select } from '../../ui/index.ts';
import { sortKeysFor } from './sortKeys.ts';

export function SortControls() {
  const { t } = useI18n();
  const sortBy = useFileStore((store) => store.sortBy);
  const isAscending = useFileStore(({ sortOrder }) => sortOrder === 'asc');
  const mediaMode = useFileStore((store) => store.mediaMode);
  const { setSortBy, toggleSortOrder } = useFileStore.getState();

  return (
    <>
      <Select
        label={t(isAscending ? 'filters.ascending' : 'filters.descending')}
        isLabelHidden
        value={sortBy}
        options={sortKeysFor(mediaMode, sortBy).map((value) => ({ value, label: t(`sort.${value}`) }))}
        onChange={setSortBy}
      />
      <IconButton
        icon={isAscending ? ArrowUp : ArrowDown}
        label={t(isAscending ? 'filters.ascending' : 'filters.descending')}
        onClick={toggleSortOrder}
      />
    </>
  );
}
