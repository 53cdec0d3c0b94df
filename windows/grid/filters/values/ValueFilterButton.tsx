import { useId, useState } from 'react';
import { useI18n } from '../../../i18n/index.ts';
import { getUniqueValues, useFileStore, type ValueCount } from '../../../state/index.ts';
import { Popover, tooltip } from '../../../ui/index.ts';
import { ChosenCount, FilterButton } from '../FilterButton.tsx';
import { MultiSelect } from './MultiSelect.tsx';
import type { ValueFilter } from './valueFilters.ts';
import { valueText } from './valueText.ts';

/** Room for the long names that makers give their lenses and cameras. */
const LIST_WIDTHS: Partial<Record<ValueFilter['field'], number>> = { lens: 460, cameraModel: 320 };

interface ValueFilterButtonProps {
  filter: ValueFilter;
  /** Whether the shown files have any values to choose from. */
  hasValues: boolean;
}

/** Can be pressed while values are chosen, even when no file has them: they must be possible to take back. */
export function ValueFilterButton({ filter, hasValues }: ValueFilterButtonProps) {
  const { t } = useI18n();
  const listId = useId();
  const label = t(filter.label);
  const chosen = useFileStore(({ filters }) => filters[filter.field]);
  const isActive = chosen.length > 0;
  const isDisabled = !hasValues && !isActive;
  const hint = isActive
    ? `${label}: ${chosen.map(valueText).join(', ')}`
    : isDisabled && `No ${label.toLowerCase()} values in current files`;
  return (
    <>
      <FilterButton
        isActive={isActive}
        disabled={isDisabled}
        popoverTarget={listId}
        {...(hint && tooltip(hint))}
      >
        {label}
        <ChosenCount count={chosen.length} />
      </FilterButton>
      <Popover id={listId} label={label} width={LIST_WIDTHS[filter.field] ?? 240}>
        <OfferedValues filter={filter} />
      </Popover>
    </>
  );
}

/**
 * The values are collected once, when the list opens. That takes some frames, and rows must not move under the pointer.
 */
function OfferedValues({ filter: { field, label } }: { filter: ValueFilter }) {
  const { t } = useI18n();
  const chosen = useFileStore(({ filters }) => filters[field]);
  const [options] = useState(() => withChosen(getUniqueValues(useFileStore.getState())[field] ?? [], chosen));
  return (
    <MultiSelect
      label={t(label)}
      options={options}
      selected={chosen}
      onToggle={(value) => useFileStore.getState().toggleFilter(field, value)}
      onClear={() => useFileStore.setState(({ filters }) => ({ filters: { ...filters, [field]: [] } }))}
    />
  );
}

/** Puts chosen values that no file has any more first, so that they can still be deselected. */
export function withChosen(offered: readonly ValueCount[], chosen: readonly string[]): ValueCount[] {
  const missing = chosen.filter((value) => !offered.some((option) => option.value === value));
  return [...missing.map((value) => ({ value, count: 0 })), ...offered];
}
