import { useEffect, useState } from 'react';
import { messageOf } from '../../common/base/errors.ts';
import type { OrganizeSettings } from '../../common/organize/organizeSettings.ts';
import { useI18n } from '../i18n/index.ts';

/** A working copy of the stored settings. It is null until they are loaded, so that nothing else is saved over them. */
export function useOrganizeSettings(onSaved: () => void) {
  const { t } = useI18n();
  const [settings, setSettings] = useState<OrganizeSettings | null>(null);
  const [isSaving, setIsSaving] = useState(false);
  const [error, setError] = useState<string | null>(null);

  useEffect(() => {
    window.vexaAPI.organizeGetSettings().then(setSettings, (failure) => setError(messageOf(failure)));
  }, []);

  const change = (patch: Partial<OrganizeSettings>) => setSettings((now) => now && { ...now, ...patch });

  async function save() {
    if (!settings) return;
    setIsSaving(true);
    setError(null);
    try {
      const saved = await window.vexaAPI.organizeSaveSettings(settings);
      if (saved.ok) onSaved();
      else setError(saved.error || t('import.saveFailed'));
    } catch (failure) {
      setError(messageOf(failure));
    } finally {
      setIsSaving(false);
    }
  }

  return { settings, change, isSaving, error, save };
}
