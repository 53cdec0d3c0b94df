import { ArrowDown, ArrowUp } from 'lucide-react';
import { UI_SORT_FIELDS, type UiSortField, type UiState } from '../../../common/settings/uiState.ts';
import { useI18n } from '../../i18n/index.ts';
import { useFileStore } from '../../state/index.ts';
import { IconButton, Select } from '../../ui/index.ts';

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

const ONLY_OF_CLIPS: readonly UiSortField[] = ['duration', 'fps'];

/** What files can be sorted by, in the order of the list. The key that they are sorted by is always among them. */
function sortKeysFor(mediaMode: UiState['mediaMode'], current: UiSortField): readonly UiSortField[] {
  return UI_SORT_FIELDS.filter(
    (key) => mediaMode !== 'still' || key === current || !ONLY_OF_CLIPS.includes(key),
  );
}
