import { ArrowDown, ArrowUp } from 'lucide-react';
import { useI18n } from '../../i18n/index.ts';
import { saveUiState, useFileStore } from '../../state/index.ts';
import { IconButton, Select } from '../../ui/index.ts';
import { sortKeysFor } from './sortKeys.ts';

export function SortControls() {
  const { t } = useI18n();
  const sortBy = useFileStore((store) => store.sortBy);
  const isAscending = useFileStore(({ sortOrder }) => sortOrder === 'asc');
  const mediaMode = useFileStore((store) => store.mediaMode);

  const turn = () => {
    useFileStore.getState().toggleSortOrder();
    saveUiState({ sortOrder: isAscending ? 'desc' : 'asc' });
  };
  return (
    <>
      <Select
        label={t(isAscending ? 'filters.ascending' : 'filters.descending')}
        isLabelHidden
        value={sortBy}
        options={sortKeysFor(mediaMode, sortBy).map((value) => ({ value, label: t(`sort.${value}`) }))}
        onChange={(key) => {
          useFileStore.getState().setSortBy(key);
          saveUiState({ sortBy: key });
        }}
      />
      <IconButton
        icon={isAscending ? ArrowUp : ArrowDown}
        label={t(isAscending ? 'filters.ascending' : 'filters.descending')}
        onClick={turn}
      />
    </>
  );
}
