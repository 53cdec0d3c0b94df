import { difference } from 'es-toolkit';
import { X } from 'lucide-react';
import { useI18n } from '../i18n/index.ts';
import { inBackground } from '../state/index.ts';
import { IconButton, tooltip } from '../ui/index.ts';
import styles from './LutMenu.module.css';
import { LutMenuRow } from './LutMenuRow.tsx';
import type { LutLibrary } from './useLutLibrary.ts';

const shortName = (folder: string) => folder.split('/').at(-1) || folder;

export function LutFolderSettings({ library, onBack }: { library: LutLibrary; onBack: () => void }) {
  const { t } = useI18n();
  const { folders, davinciFolders, refresh } = library;
  const offered = navigator.platform.startsWith('Win') ? [] : difference(davinciFolders, folders);
  const add = (folder?: string) =>
    inBackground(window.vexaAPI.addLutFolder(folder), (added) => added && refresh());
  const remove = (folder: string) => inBackground(window.vexaAPI.removeLutFolder(folder), refresh);

  return (
    <div className={styles.menu}>
      <header>
        <LutMenuRow autoFocus leads="back" onClick={onBack}>
          {t('common.back')}
        </LutMenuRow>
        <hr />
      </header>
      <h3>{t('lut.registeredFolders')}</h3>
      {folders.length === 0 && <p>{t('lut.noFolders')}</p>}
      {folders.map((folder) => (
        <div key={folder} className={styles.folder}>
          <span {...tooltip(folder)}>{shortName(folder)}</span>
          <IconButton icon={X} label={t('common.delete')} onClick={() => remove(folder)} />
        </div>
      ))}
      <hr />
      <LutMenuRow onClick={() => add()}>{t('lut.addFolder')}</LutMenuRow>
      {offered.length > 0 && (
        <>
          <hr />
          <h3>DaVinci Resolve</h3>
        </>
      )}
      {offered.map((folder) => (
        <LutMenuRow key={folder} onClick={() => add(folder)} {...tooltip(folder)}>
          + {shortName(folder)}
        </LutMenuRow>
      ))}
    </div>
  );
}
