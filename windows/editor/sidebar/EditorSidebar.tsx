import { memo } from 'react';
import { isSliderKey } from '../../../common/edit/editParams.ts';
import { wheelDirectionOf } from '../commands/sliders.ts';
import { applyKnobDelta } from '../controller/knobs.ts';
import { useEditor } from '../session/editorStore.ts';
import { isDevelopedAsHlg, isNikonHlgSdkEditMode } from '../session/selectors.ts';
import { AutoToneRow } from './AutoToneRow.tsx';
import { BlackAndWhiteToggle } from './BlackAndWhiteToggle.tsx';
import { BrushSection } from './BrushSection.tsx';
import { CropSection } from './crop/CropSection.tsx';
import { QuarterTurns } from './crop/QuarterTurns.tsx';
import { ToneCurveSection } from './curve/ToneCurveSection.tsx';
import styles from './EditorSidebar.module.css';
import { EnginePanels } from './engines/EnginePanels.tsx';
import { FixedKelvinField } from './engines/FixedKelvinField.tsx';
import { HistogramSection } from './histogram/HistogramSection.tsx';
import { SidebarHeader } from './SidebarHeader.tsx';
import { SliderGroups } from './sliders/SliderGroups.tsx';

/** Every setting of the open still. Each control subscribes to what it shows, so a change redraws only that. */
export const EditorSidebar = memo(function EditorSidebar() {
  const offersAll = !useEditor(isNikonHlgSdkEditMode);
  const takesCurves = !useEditor(isDevelopedAsHlg);
  return (
    <aside className={styles.sidebar} data-editor-sidebar>
      <SidebarHeader />
      <div className={styles.body} ref={routeWheel}>
        <div className={styles.overview}>
          <AutoToneRow />
          <HistogramSection />
          <QuarterTurns />
        </div>
        <div className={styles.settings}>
          <SliderGroups />
          <CropSection />
          {takesCurves && <ToneCurveSection />}
          <FixedKelvinField />
          <BrushSection />
          {offersAll && <BlackAndWhiteToggle />}
          <EnginePanels />
        </div>
      </div>
    </aside>
  );
});

/** React listens to the wheel passively, which can't keep the column from scrolling. */
function routeWheel(column: HTMLDivElement) {
  column.addEventListener('wheel', adjustSliderUnderWheel, { passive: false });
  return () => column.removeEventListener('wheel', adjustSliderUnderWheel);
}

function adjustSliderUnderWheel(event: WheelEvent): void {
  const zone = event.target instanceof Element ? event.target.closest('[data-wheel-slider]') : null;
  const key = zone?.getAttribute('data-wheel-slider');
  if (!isSliderKey(key)) return;
  event.preventDefault();
  event.stopPropagation();
  const delta = wheelDirectionOf(event);
  if (delta !== 0) applyKnobDelta(key, { delta, modifiers: { shiftKey: event.shiftKey } });
}
