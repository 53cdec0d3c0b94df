import { useEffect, useState } from 'react';
import type { HeifNativeCapability } from '../../../common/export/exportFile.ts';
import type { ExportSettings } from '../../../common/export/exportSettings.ts';
import {
  adoptSavedExportSettings,
  persistExportSettings,
  readStoredExportSettings,
  writeStoredExportSettings,
} from '../storedSettings.ts';
import { committedNumber, type NumberKey, typedNumber } from './numberFields.ts';
import { useHeifOffer } from './useHeifOffer.ts';

/** The export settings while the user chooses them. */
export interface ExportChoices {
  settings: ExportSettings;
  heif: HeifNativeCapability;
  /** Changes settings, which are stored only when the user exports. */
  choose: (patch: Partial<ExportSettings>) => void;
  /** Changes settings and stores them in the window at once, with all that was chosen before. */
  remember: (patch: Partial<ExportSettings>) => void;
  textOf: (key: NumberKey) => string;
  type: (key: NumberKey, text: string) => void;
  commit: (key: NumberKey) => void;
  /** Commits what was typed and stores all choices, in the library too. */
  persist: () => Promise<ExportSettings>;
}

export function useExportChoices(): ExportChoices {
  const heif = useHeifOffer();
  const allowHeif = heif.supported;
  const [saved, setSaved] = useState(() => readStoredExportSettings());
  /** Kept apart from the saved settings, which may arrive later. */
  const [chosen, setChosen] = useState<Partial<ExportSettings>>({});
  /** What is being typed. A field without an entry shows its value. */
  const [texts, setTexts] = useState<Partial<Record<NumberKey, string>>>({});

  useEffect(() => {
    const loading = new AbortController();
    void adoptSavedExportSettings({ allowHeif }, loading.signal).then((adopted) => {
      if (adopted) setSaved(adopted);
    });
    return () => loading.abort();
  }, [allowHeif]);

  const wanted = { ...saved, ...chosen };
  const settings = { ...wanted, format: offeredFormat(wanted.format, heif) };
  const textOf = (key: NumberKey) => texts[key] ?? String(settings[key]);
  const committedOf = (key: NumberKey) => committedNumber(key, textOf(key), settings[key]);
  const choose: ExportChoices['choose'] = (patch) => setChosen((before) => ({ ...before, ...patch }));
  const remember: ExportChoices['remember'] = (patch) => {
    choose(patch);
    writeStoredExportSettings({ ...settings, ...patch }, { allowHeif });
  };

  return {
    settings,
    heif,
    choose,
    remember,
    textOf,
    type(key, input) {
      const { text, value } = typedNumber(key, input);
      setTexts({ ...texts, [key]: text });
      if (value !== null) choose({ [key]: value });
    },
    commit(key) {
      remember({ [key]: committedOf(key) });
      setTexts({ ...texts, [key]: undefined });
    },
    persist() {
      const numbers = { customPx: committedOf('customPx'), targetSizeMb: committedOf('targetSizeMb') };
      choose(numbers);
      setTexts({});
      return persistExportSettings({ ...settings, ...numbers }, { allowHeif });
    },
  };
}

function offeredFormat(
  format: ExportSettings['format'],
  { supported, supports422 }: HeifNativeCapability,
): ExportSettings['format'] {
  if (!supported) return 'jpg';
  return format === 'heif422' && !supports422 ? 'heif420' : format;
}
