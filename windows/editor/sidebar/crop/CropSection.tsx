/*
 * Draws the sidebar's crop section, whose open state is the crop tool's own on/off state in the
 * editor store. A click on the header goes through `toggle` to the tool's command, and the section
 * opens or closes once `cropEnabled` has changed. The checkbox commits straight to the edit, while
 * the shape controls, the readout and the auto buttons read the store themselves and take no
 * props.
 */
import { GEOMETRY_SLIDER_KEYS } from '../../../../common/edit/editParams.ts';
import { useI18n } from '../../../i18n/index.ts';
import { Checkbox, Section } from '../../../ui/index.ts';
import { toggleCropSection } from '../../commands/cropTool.ts';
import { commit } from '../../session/commit.ts';
import { useEditor } from '../../session/editorStore.ts';
import { scrollToSection } from '../../session/sections.ts';
import panel from '../panel.module.css';
import { SliderRows } from '../sliders/SliderGroups.tsx';
import { CropShape } from './CropShape.tsx';
import { CropSizeReadout } from './CropSizeReadout.tsx';
import { GeometryAutoButtons } from './GeometryAutoButtons.tsx';

function toggle(opens: boolean): void {
  toggleCropSection();
  // Scrolls only on the way to open; closing leaves the sidebar where it stands.
  if (opens) scrollToSection('crop', 'nearest');
}

/** Open exactly while the crop tool is on. */
export function CropSection() {
  const { t } = useI18n();
  const isOpen = useEditor((state) => state.cropEnabled);
  const cropsAutomatically = useEditor(({ edit }) => edit.autoCropEnabled);
  return (
    <div data-section="crop">
      <Section title={t('edit.crop')} status="(C)" isOpen={isOpen} onToggle={toggle}>
        <div className={panel.rows}>
          <Checkbox
            label={t('edit.autoCrop')}
            isChecked={cropsAutomatically}
            onChange={(autoCropEnabled) => commit({ autoCropEnabled })}
          />
          <GeometryAutoButtons />
          <SliderRows keys={[...GEOMETRY_SLIDER_KEYS, 'cropSize']} />
          <CropShape />
          <CropSizeReadout />
        </div>
      </Section>
    </div>
  );
}
