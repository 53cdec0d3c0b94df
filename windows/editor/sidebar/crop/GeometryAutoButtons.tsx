/*
 * Offers the automatic geometry modes as a row of buttons, with the store's current mode marked. A
 * click starts `applyAutoMode` in the background. While `useAutoBusy` reports work, the fieldset
 * disables the whole row, so no second mode can be started from here, and the current mode's
 * button shows "..." for its label.
 */
import { GEOMETRY_AUTO_OPTIONS } from '../../../../common/edit/geometry.ts';
import { useI18n } from '../../../i18n/index.ts';
import { inBackground } from '../../../state/index.ts';
import { tooltip } from '../../../ui/index.ts';
import { applyAutoMode, useAutoBusy } from '../../auto/autoGeometry.ts';
import { useEditor } from '../../session/editorStore.ts';
import { isNikonHlgSdkEditMode } from '../../session/selectors.ts';
import { Choice } from '../Choice.tsx';
import panel from '../panel.module.css';

export function GeometryAutoButtons() {
  const { t } = useI18n();
  const mode = useEditor((state) => state.geometryAuto.mode);
  const isBusy = useAutoBusy();
  // Only the 'all' option depends on this; the others are offered in either case.
  const offersKeystone = !useEditor(isNikonHlgSdkEditMode);
  return (
    <>
      <p className={panel.help}>{t('edit.geometry.autoMode')}</p>
      <fieldset className={panel.buttons} aria-label={t('edit.geometry.autoMode')} disabled={isBusy}>
        {GEOMETRY_AUTO_OPTIONS.filter(({ key }) => offersKeystone || key !== 'all').map(
          ({ key, label, title }) => (
            <Choice
              key={key}
              isChosen={key === mode}
              onClick={() => inBackground(applyAutoMode(key))}
              {...tooltip(t(title))}
            >
              {isBusy && key === mode ? '...' : t(label)}
            </Choice>
          ),
        )}
      </fieldset>
    </>
  );
}
