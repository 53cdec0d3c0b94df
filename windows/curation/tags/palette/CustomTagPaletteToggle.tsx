import { Tags } from 'lucide-react';
import { useI18n } from '../../../i18n/index.ts';
import { useFileStore } from '../../../state/index.ts';
import { IconButton } from '../../../ui/index.ts';

/** The button that opens and closes the palette. There is none while tags are turned off. */
export function CustomTagPaletteToggle() {
  const { t } = useI18n();
  const isEnabled = useFileStore(({ customTagSettings }) => customTagSettings.enabled);
  const isOpen = useFileStore(({ customTagPaletteOpen }) => customTagPaletteOpen);
  return (
    isEnabled && (
      <IconButton
        icon={Tags}
        label={t('toolbar.customTagPalette')}
        isOn={isOpen}
        onClick={() => useFileStore.getState().toggleCustomTagPalette()}
      />
    )
  );
}
