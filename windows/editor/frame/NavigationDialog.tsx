import { mapValues } from 'es-toolkit';
import {
  CROP_AZ_KEYS,
  MAIN_AZ_KEYS,
  SLIDER_DEF_MAP,
  type SliderKey,
} from '../../../common/edit/editParams.ts';
import { useI18n } from '../../i18n/index.ts';
import { Dialog } from '../../ui/index.ts';
import { closeDialog } from '../session/dialogs.ts';
import { useEditor } from '../session/editorStore.ts';
import styles from './Dialogs.module.css';
import { KeyList } from './KeyList.tsx';

const SECTIONS = [
  { title: 'edit.az.main', note: 'edit.az.mainNote', keys: MAIN_AZ_KEYS },
  { title: 'edit.az.crop', note: 'edit.az.cropNote', keys: CROP_AZ_KEYS },
] as const;

function setAzNavigationGroup(keys: readonly SliderKey[], isOn: boolean): void {
  useEditor.setState(({ azNavigationMap }) => ({
    azNavigationMap: mapValues(azNavigationMap, (wasOn, key) => (keys.includes(key) ? isOn : wasOn)),
  }));
}

/** Chooses the sliders that the up and down keys visit. */
export function NavigationDialog() {
  const { t } = useI18n();
  const visited = useEditor(({ azNavigationMap }) => azNavigationMap);
  return (
    <Dialog title={t('edit.az.title')} closeLabel={t('edit.close')} onClose={closeDialog} closesOutside>
      <div className={styles.content}>
        <p className={styles.note}>
          {t('edit.az.help')} {t('edit.az.resetNote')}
        </p>
        {SECTIONS.map(({ title, note, keys }) => (
          <KeyList
            key={title}
            keys={keys}
            rowOf={(key) => ({
              label: t(SLIDER_DEF_MAP[key].label),
              value: '↑↓ A/Z',
              isChecked: visited[key],
            })}
            onChange={setAzNavigationGroup}
            allLabel={t('edit.allOn')}
            noneLabel={t('edit.allOff')}
            heading={
              <>
                <h3>{t(title)}</h3>
                <p>{t(note)}</p>
              </>
            }
          />
        ))}
      </div>
    </Dialog>
  );
}
