import { useEffect } from 'react';
import { type Translate, useI18n } from '../../../i18n/index.ts';
import { useFileStore } from '../../../state/index.ts';
import { showToast } from '../../../ui/index.ts';
import { CustomTagPalette } from './CustomTagPalette.tsx';

/** The palette of a window. */
export function CustomTagPaletteHost() {
  const { t } = useI18n();
  const isOpen = useFileStore(({ customTagPaletteOpen }) => customTagPaletteOpen);
  const isEnabled = useFileStore(({ customTagSettings }) => customTagSettings.enabled);
  const { setCustomTagPaletteOpen } = useFileStore.getState();

  useEffect(() => window.vexaAPI.onOpenCustomTags(() => openPaletteFromMenu(t)), [t]);
  // Closed with the feature, so that it doesn't reappear when tags are turned on again.
  useEffect(() => {
    if (!isEnabled) setCustomTagPaletteOpen(false);
  }, [isEnabled, setCustomTagPaletteOpen]);
  return <CustomTagPalette open={isOpen} onClose={() => setCustomTagPaletteOpen(false)} />;
}

/** If tags are turned off, a message says so and offers to turn them on. */
function openPaletteFromMenu(t: Translate): void {
  const { customTagSettings, setCustomTagSettings, setCustomTagPaletteOpen } = useFileStore.getState();
  if (customTagSettings.enabled) {
    setCustomTagPaletteOpen(true);
    return;
  }
  showToast({
    text: t('customTags.disabledHint'),
    action: {
      label: t('app.settings.display.customTagsEnable'),
      run() {
        setCustomTagSettings({ ...useFileStore.getState().customTagSettings, enabled: true });
        setCustomTagPaletteOpen(true);
      },
    },
  });
}
