import { Contrast } from 'lucide-react';
import { useI18n } from '../../i18n/index.ts';
import { Icon } from '../../ui/index.ts';
import { commitParams } from '../session/commit.ts';
import { useEditor } from '../session/editorStore.ts';
import { Choice } from './Choice.tsx';
import panel from './panel.module.css';

export function BlackAndWhiteToggle() {
  const { t } = useI18n();
  const isOn = useEditor(({ edit: { params } }) => params.saturation === -100 && params.vibrance === -100);
  const next = isOn ? 0 : -100;
  return (
    <div className={panel.plain}>
      <Choice isChosen={isOn} onClick={() => commitParams({ saturation: next, vibrance: next })}>
        <Icon shape={Contrast} />
        {t('edit.blackAndWhite')}
      </Choice>
    </div>
  );
}
