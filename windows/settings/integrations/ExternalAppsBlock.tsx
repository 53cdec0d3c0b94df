/*
 * Lets the user register up to three external programs, each with a name and a path. The block
 * holds the whole list; a row makes a new list from it and passes that up, and `saveApps` is what
 * stores it. Only the entries that `registeredApps` returns are stored and named below the rows.
 */
import { X } from 'lucide-react';
import { useState } from 'react';
import { messageOf } from '../../../common/base/errors.ts';
import { nameOf } from '../../../common/base/paths.ts';
import type { ExternalApp } from '../../../common/settings/externalApp.ts';
import { useI18n } from '../../i18n/index.ts';
import {
  Button,
  IconButton,
  SettingBlock,
  SettingHelp,
  SettingNote,
  TextField,
  tooltip,
} from '../../ui/index.ts';
import { useStoredSetting } from '../useSetting.ts';
import styles from './ExternalAppsBlock.module.css';
import { EMPTY_APP, placeholderOf, registeredApps, withProgram, withRow } from './externalApps.ts';

const ROWS = [0, 1, 2];

/**
 * The event goes out after the list is stored, so a listener that reads the list again finds the
 * new one. A failed save sends no event.
 */
async function saveApps(apps: ExternalApp[]): Promise<void> {
  await window.vexaAPI.setExternalApps(registeredApps(apps));
  window.dispatchEvent(new Event('external-apps-updated'));
}

export function ExternalAppsBlock() {
  const { t } = useI18n();
  const [apps, setApps] = useStoredSetting(window.vexaAPI.getExternalApps, saveApps, []);
  const programs = registeredApps(apps).map(({ path }) => nameOf(path));
  return (
    <SettingBlock help={t('app.settings.integrations.externalApps')} isWide>
      {ROWS.map((row) => (
        <AppRow key={row} row={row} apps={apps} onChange={setApps} />
      ))}
      {programs.length > 0 && <SettingHelp>{programs.join(', ')}</SettingHelp>}
    </SettingBlock>
  );
}

interface AppRowProps {
  row: number;
  apps: readonly ExternalApp[];
  onChange: (apps: ExternalApp[]) => void;
}

function AppRow({ row, apps, onChange }: AppRowProps) {
  const { t } = useI18n();
  const [error, setError] = useState<string>();
  // The list may be shorter than the three rows. With one program in it, rows 1 and 2 show
  // EMPTY_APP.
  const { name, path } = apps[row] ?? EMPTY_APP;

  async function choose(): Promise<void> {
    setError(undefined);
    try {
      const chosen = await window.vexaAPI.selectAppPath();
      // Without a chosen path the list stays as it was, and nothing is saved.
      if (chosen) onChange(withProgram(apps, row, chosen));
    } catch (failure) {
      setError(messageOf(failure));
    }
  }

  // Clearing takes the entry out instead of emptying it, so later ones move up: with three
  // programs, clearing row 0 puts the second in the first row. `toSpliced` works on a copy, which
  // leaves the block's list unaltered.
  return (
    <>
      <fieldset className={styles.row} aria-label={placeholderOf(row)}>
        <span className={styles.number}>{row + 1}</span>
        <TextField
          label={placeholderOf(row)}
          isLabelHidden
          placeholder={placeholderOf(row)}
          value={name}
          onChange={(typed) => onChange(withRow(apps, row, { name: typed }))}
        />
        <Button aria-label={t('app.common.select')} onClick={choose} {...(path && tooltip(path))}>
          {path ? '…' : t('app.common.select')}
        </Button>
        {path && (
          <IconButton icon={X} label={t('common.clear')} onClick={() => onChange(apps.toSpliced(row, 1))} />
        )}
      </fieldset>
      {error && (
        <SettingNote tone="danger">{t('app.settings.integrations.noProgram', { error })}</SettingNote>
      )}
    </>
  );
}
