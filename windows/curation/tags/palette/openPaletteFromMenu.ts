import type { Translate } from '../../../i18n/index.ts';
import { useFileStore } from '../../../state/index.ts';
import { showToast } from '../../../ui/index.ts';

/** Whoever has not turned tags on yet is told so, and can do it there and then. */
export function openPaletteFromMenu(t: Translate): void {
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
