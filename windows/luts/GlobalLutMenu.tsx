import { Settings } from 'lucide-react';
import { useEffect, useState } from 'react';
import { type LutEntry, lutGroupsNumbersFirst } from '../../common/video/lutEntry.ts';
import { useI18n } from '../i18n/index.ts';
import { inBackground, useFileStore } from '../state/index.ts';
import { LutFolderSettings } from './LutFolderSettings.tsx';
import styles from './LutMenu.module.css';
import { LutMenuRow } from './LutMenuRow.tsx';
import { loadChosenLut } from './lutCache.ts';
import type { LutLibrary } from './useLutLibrary.ts';

type View = 'groups' | 'settings' | { group: string };

export function GlobalLutMenu({ library, close }: { library: LutLibrary; close: () => void }) {
  const { t } = useI18n();
  const [view, setView] = useState<View>('groups');
  const globalLut = useFileStore((store) => store.globalLut);
  useEffect(library.refresh, []);

  const back = () => setView('groups');
  const holdsChosen = (luts: readonly LutEntry[]) => luts.some(({ path }) => path === globalLut);
  const choose = (lutPath: string) => {
    close();
    inBackground(loadChosenLut(lutPath), () => useFileStore.getState().setGlobalLut(lutPath));
  };

  if (view === 'settings') return <LutFolderSettings library={library} onBack={back} />;
  if (view !== 'groups') {
    const luts = library.luts.filter(({ folder }) => folder === view.group);
    return (
      <div className={styles.menu}>
        <LutMenuRow autoFocus leads="back" isMarked={holdsChosen(luts)} onClick={back}>
          {view.group}
        </LutMenuRow>
        <hr />
        {luts.map(({ name, path }) => (
          <LutMenuRow key={path} isMarked={path === globalLut} onClick={() => choose(path)}>
            {name}
          </LutMenuRow>
        ))}
      </div>
    );
  }
  return (
    <div className={styles.menu}>
      {lutGroupsNumbersFirst(library.luts).map(([group, luts]) => (
        <LutMenuRow key={group} leads="on" isMarked={holdsChosen(luts)} onClick={() => setView({ group })}>
          {group}
        </LutMenuRow>
      ))}
      {library.luts.length === 0 && <p>{t('lut.configureFolder')}</p>}
      <hr />
      <LutMenuRow icon={Settings} onClick={() => setView('settings')}>
        {t('lut.folderSettings')}
      </LutMenuRow>
    </div>
  );
}
