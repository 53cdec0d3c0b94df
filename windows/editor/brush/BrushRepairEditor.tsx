/*
 * Renders the brush's size slider, the buttons that add, delete and reset, and a row for each
 * region. The regions, the active id and the size come from the edit in the editor store; whether
 * the brush is armed stands beside the edit in the same store. Clicks and slider moves call the
 * brush actions, which change the store, and the subscriptions then render the outcome, so no
 * state is kept here. A row also asks the brush store whether its region's mask could be read.
 */
import {
  type BrushRepairRegion,
  DEFAULT_BRUSH_RADIUS_PX,
  MAX_BRUSH_RADIUS_PX,
  MIN_BRUSH_RADIUS_PX,
} from '../../../common/edit/brushRepairState.ts';
import { useI18n } from '../../i18n/index.ts';
import { Button, Slider, tooltip } from '../../ui/index.ts';
import { useEditor } from '../session/editorStore.ts';
import panel from '../sidebar/panel.module.css';
import styles from './BrushRepairEditor.module.css';
import {
  addBrushRegion,
  deleteBrushRegion,
  exitBrush,
  resetBrush,
  selectBrushRegion,
  setBrushRadius,
} from './brushActions.ts';
import { useBrush } from './brushStore.ts';

/** The content of the sidebar's healing-brush section. */
export function BrushRepairEditor() {
  const { t } = useI18n();
  const { regions, activeRegionId, brushRadiusPx } = useEditor(({ edit }) => edit.brushRepair);
  const isArmed = useEditor((state) => state.brushArmed);
  // Arming the brush gives its slider the focus and exitBrush takes it back, so nothing here has
  // to set it.
  const isFocused = useEditor((state) => state.focusedSlider === 'brushRadius');
  return (
    <div className={panel.rows}>
      <div className={styles.size} data-focused={isFocused}>
        <Slider
          label={t('edit.brush.size')}
          min={MIN_BRUSH_RADIUS_PX}
          max={MAX_BRUSH_RADIUS_PX}
          step={1}
          unit="px"
          value={brushRadiusPx}
          defaultValue={DEFAULT_BRUSH_RADIUS_PX}
          onChange={setBrushRadius}
        />
      </div>
      <div className={`${panel.buttons} ${styles.buttons}`}>
        <Button aria-pressed={isArmed} onClick={addBrushRegion}>
          {isArmed ? `● ${t('edit.brush.editing')}` : `+ ${t('edit.brush.add')}`}
        </Button>
        <Button disabled={activeRegionId === null} onClick={() => deleteBrushRegion()}>
          {`− ${t('edit.brush.delete')}`}
        </Button>
        <Button disabled={regions.length === 0} onClick={resetBrush}>
          {t('edit.reset')}
        </Button>
      </div>
      {regions.length > 0 && (
        <div className={styles.regions}>
          {regions.map((region, index) => (
            <RegionRow
              key={region.id}
              region={region}
              position={index + 1}
              isActive={region.id === activeRegionId}
            />
          ))}
        </div>
      )}
    </div>
  );
}

interface RegionRowProps {
  region: BrushRepairRegion;
  /**
   * Counted from 1 in the order of the regions, so it shifts when an earlier region is deleted,
   * while the id stays.
   */
  position: number;
  isActive: boolean;
}

/**
 * A double click comes after two clicks, so the region is selected first, and exitBrush then
 * commits the drafts and clears the selection.
 */
function RegionRow({ region, position, isActive }: RegionRowProps) {
  const { t } = useI18n();
  // The selector gives a boolean, so pointer moves, which also change this store, don't render the
  // row again. A mask that is still loading is missing from the map and doesn't count as
  // unreadable.
  const isUnreadable = useBrush(({ masks }) => masks.get(region.maskPng) === 'unreadable');
  // An unreadable mask outranks the committed flag. The value also ends a translation key, so each
  // status needs a text under edit.brush.
  const status = isUnreadable ? 'unreadable' : region.committed ? 'committed' : 'draft';
  return (
    <button
      type="button"
      className={styles.region}
      data-brush-region={status}
      aria-pressed={isActive}
      onClick={() => selectBrushRegion(region.id)}
      onDoubleClick={exitBrush}
      {...tooltip(t(isUnreadable ? 'edit.brush.unreadableTitle' : 'edit.brush.regionTitle'))}
    >
      <span className={styles.position}>{position}</span>
      <span className={styles.id}>{region.id.slice(0, 8)}</span>
      <span className={styles.badge}>{t(`edit.brush.${status}`)}</span>
      {region.referenceRect && <span className={styles.reference}>{t('edit.brush.reference')}</span>}
    </button>
  );
}
