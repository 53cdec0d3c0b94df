import { useState } from 'react';
import { CustomTagFilterModal } from '../../curation/index.ts';
import { useI18n } from '../../i18n/index.ts';
import { useFileStore } from '../../state/index.ts';
import { tooltip } from '../../ui/index.ts';
import { ChosenCount, FilterButton } from './FilterButton.tsx';

/** Opens the filter by tags. While tags are turned off, neither the button nor its dialog is there. */
export function CustomTagFilterButton() {
  const isEnabled = useFileStore(({ customTagSettings }) => customTagSettings.enabled);
  return isEnabled && <TagFilterButton />;
}

function TagFilterButton() {
  const { t } = useI18n();
  const [isOpen, setIsOpen] = useState(false);
  const count = useFileStore(
    ({ filters }) => filters.customTagIds.length + Number(filters.customTagUntagged),
  );
  return (
    <>
      <FilterButton
        isActive={count > 0}
        aria-haspopup="dialog"
        onClick={() => setIsOpen(true)}
        {...tooltip(t('filters.customTagHint'))}
      >
        C.TAG
        <ChosenCount count={count} />
      </FilterButton>
      <CustomTagFilterModal isOpen={isOpen} onClose={() => setIsOpen(false)} />
    </>
  );
}
