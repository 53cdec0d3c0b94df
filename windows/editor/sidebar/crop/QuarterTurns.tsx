/*
 * Turns the picture by quarter turns and shows how far it is turned. A turn to the left is passed
 * on as 3, since three quarter turns clockwise end where one counter-clockwise does.
 */
import { RotateCcw, RotateCw } from 'lucide-react';
import { useI18n } from '../../../i18n/index.ts';
import { Button, Icon, tooltip } from '../../../ui/index.ts';
import { commitBaseRotation90 } from '../../session/actions.ts';
import { useEditor } from '../../session/editorStore.ts';
import { baseRotation90Of } from '../../session/selectors.ts';
import styles from './crop.module.css';

export function QuarterTurns() {
  const { t } = useI18n();
  // Shown in degrees, so 3 reads 270°; at 0 nothing is shown.
  const turns = useEditor(baseRotation90Of);
  return (
    <div className={styles.turns}>
      <span>
        {t('edit.rotate.title')} {turns !== 0 && <output>{turns * 90}°</output>}
      </span>
      <Button onClick={() => commitBaseRotation90(3)} {...tooltip(t('edit.rotate.ccwTitle'))}>
        <Icon shape={RotateCcw} />
        CCW
      </Button>
      <Button onClick={() => commitBaseRotation90(1)} {...tooltip(t('edit.rotate.cwTitle'))}>
        <Icon shape={RotateCw} />
        CW
      </Button>
    </div>
  );
}
