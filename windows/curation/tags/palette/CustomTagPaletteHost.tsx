import { useEffect } from 'react';
import { useI18n } from '../../../i18n/index.ts';
import { useFileStore } from '../../../state/index.ts';
import { CustomTagPalette } from './CustomTagPalette.tsx';
import { openPaletteFromMenu } from './openPaletteFromMenu.ts';

/** The palette of a window. */
export function CustomTagPaletteHost() {
  const { t } = useI18n();
  const isOpen = useFileStore(({ customTagPaletteOpen }) => customTagPaletteOpen);
  const isEnabled = useFileStore(({ customTagSettings }) => customTagSettings.enabled);
  const { setCustomTagPaletteOpen } = useFileStore.getState();

  useEffect(() => window.vexaAPI.onOpenCustomTags(() => openPaletteFromMenu(t)), [t]);
  // Whoever turns tags on again doesn't expect it.
  useEffect(() => {
    if (!isEnabled) setCustomTagPaletteOpen(false);
  }, [isEnabled, setCustomTagPaletteOpen]);
  return <CustomTagPalette open={isOpen} onClose={() => setCustomTagPaletteOpen(false)} />;
}
