import { Settings2, X } from 'lucide-react';
import { type CSSProperties, useState } from 'react';
import { useI18n } from '../../../i18n/index.ts';
import { useFileStore } from '../../../state/index.ts';
import { Button, IconButton } from '../../../ui/index.ts';
import { TagSettingsDialog } from '../settings/TagSettingsDialog.tsx';
import styles from './CustomTagPalette.module.css';
import { PaletteTag } from './PaletteTag.tsx';
import { usePalettePosition } from './palettePosition.ts';
import { useTagTargets } from './useTagTargets.ts';

interface CustomTagPaletteProps {
  open: boolean;
  onClose: () => void;
}

/** Floats over the window and tags what is selected. There is none while tags are turned off. */
export function CustomTagPalette({ open, onClose }: CustomTagPaletteProps) {
  const isEnabled = useFileStore(({ customTagSettings }) => customTagSettings.enabled);
  return open && isEnabled && <Palette onClose={onClose} />;
}

function Palette({ onClose }: Pick<CustomTagPaletteProps, 'onClose'>) {
  const { t } = useI18n();
  const { position, dragHandlers } = usePalettePosition();
  const [isEditing, setIsEditing] = useState(false);
  const { targets, tagCounts } = useTagTargets();
  const tags = useFileStore(({ customTagSettings }) => customTagSettings.tags);
  const { clearCustomTags } = useFileStore.getState();
  const edit = () => setIsEditing(true);
  return (
    <>
      <section
        className={styles.palette}
        style={{ '--x': `${position.x}px`, '--y': `${position.y}px` } as CSSProperties}
        aria-label={t('customTags.palette')}
        // The photographs keep the focus, and with it their keys.
        onMouseDown={(event) => event.preventDefault()}
      >
        <header className={styles.header} {...dragHandlers}>
          <h2 className={styles.title}>{t('customTags.palette')}</h2>
          <span className={styles.count}>{t('customTags.selectedCount', { count: targets.length })}</span>
          <IconButton icon={Settings2} label={t('customTags.settings')} onClick={edit} />
          <IconButton icon={X} label={t('common.close')} onClick={onClose} />
        </header>
        <div className={styles.content}>
          {tags.length === 0 && (
            <div className={styles.empty}>
              {t('customTags.addInSettings')}
              <Button onClick={edit}>{t('customTags.add')}</Button>
            </div>
          )}
          <ul className={styles.tags}>
            {tags.map((tag) => (
              <PaletteTag key={tag.id} tag={tag} targets={targets} taggedCount={tagCounts.get(tag.id) ?? 0} />
            ))}
          </ul>
          <footer className={styles.footer}>
            <Button disabled={targets.length === 0} onClick={() => clearCustomTags(targets)}>
              {t('customTags.clearSelected')}
            </Button>
          </footer>
        </div>
      </section>
      {isEditing && <TagSettingsDialog onClose={() => setIsEditing(false)} />}
    </>
  );
}
