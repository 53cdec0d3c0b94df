/*
 * Lets the user choose the crop's ratio, from the presets or as two custom sides, and turn the
 * frame between its two orientations. The controls read the edit from the store and write through
 * `commit`; the only local state is the text being typed into a ratio field. `cropCustomEnabled`
 * decides which ratio is marked: choosing a preset clears it, while ticking the custom checkbox
 * leaves `cropPreset` as it was.
 */
import { ArrowLeftRight } from 'lucide-react';
import { useRef, useState } from 'react';
import {
  CROP_PRESETS,
  type CropOrientation,
  defaultCropOrientationForNatural,
  getRotatedCropNaturalSize,
  isFreeShape,
  rotateCropOrientationForQuarterTurn,
} from '../../../../common/edit/crop.ts';
import { cropSettingsRecord } from '../../../../common/edit/cropState.ts';
import { useI18n } from '../../../i18n/index.ts';
import { Button, Checkbox, Icon, TextField, tooltip } from '../../../ui/index.ts';
import { cropPixelSizeOf } from '../../frame/badges.ts';
import { commit } from '../../session/commit.ts';
import { type EditorState, useEditor } from '../../session/editorStore.ts';
import { baseRotation90Of, displaySizeOf } from '../../session/selectors.ts';
import { Choice } from '../Choice.tsx';
import panel from '../panel.module.css';
import styles from './crop.module.css';

/** The ratio of the crop frame, and which way up it stands. */
export function CropShape() {
  return (
    <>
      <div className={styles.presets}>
        <PresetButtons presets={CROP_PRESETS.filter(({ ratio }) => ratio === null)} />
        <PresetButtons presets={CROP_PRESETS.filter(({ ratio }) => ratio !== null)} />
      </div>
      <CustomRatio />
      <OrientationButton />
    </>
  );
}

function PresetButtons({ presets }: { presets: (typeof CROP_PRESETS)[number][] }) {
  const { t } = useI18n();
  // With the custom ratio on, no preset is marked, though `cropPreset` keeps its value and is
  // marked again once the custom ratio is unticked.
  const chosen = useEditor(({ edit }) => (edit.cropCustomEnabled ? null : edit.cropPreset));
  return (
    <div className={panel.buttons}>
      {presets.map(({ key, label }) => (
        <Choice
          key={key}
          isChosen={key === chosen}
          onClick={() => commit({ cropPreset: key, cropCustomEnabled: false })}
        >
          {t(label)}
        </Choice>
      ))}
    </div>
  );
}

function CustomRatio() {
  const label = useI18n().t('edit.crop.customRatio');
  const isOn = useEditor(({ edit }) => edit.cropCustomEnabled);
  return (
    <div className={styles.customRatio}>
      <Checkbox
        label={label}
        isChecked={isOn}
        onChange={(cropCustomEnabled) => commit({ cropCustomEnabled })}
      />
      {isOn && (
        <>
          <RatioSide side="cropCustomW" label={`${label} W`} />
          :
          <RatioSide side="cropCustomH" label={`${label} H`} />
        </>
      )}
    </div>
  );
}

function RatioSide({ side, label }: { side: 'cropCustomW' | 'cropCustomH'; label: string }) {
  const value = useEditor(({ edit }) => edit[side]);
  // Lets Enter leave the field: the blur clears `typed`, and the field then shows the committed
  // value.
  const field = useRef<HTMLInputElement>(null);
  // What is typed stays as it is until the field is left: "0" is on the way to "0.5".
  const [typed, setTyped] = useState<string>();
  const { min } = cropSettingsRecord.fields[side];
  const change = (text: string) => {
    setTyped(text);
    // Commits on each keystroke, raised to `min` where the number is lower. An emptied field
    // counts as 0 here, yet stays empty on screen because `typed` is shown first.
    commit({ [side]: Math.max(min, Number(text)) });
  };
  return (
    <TextField
      ref={field}
      label={label}
      isLabelHidden
      type="number"
      min={min}
      step={0.1}
      value={typed ?? String(value)}
      onChange={change}
      onBlur={() => setTyped(undefined)}
      onEnter={() => field.current?.blur()}
    />
  );
}

/**
 * The stored orientation wins; without one, the default follows from the picture's size and its
 * base rotation.
 */
const orientationOf = (state: EditorState) =>
  state.edit.cropOrientation ??
  defaultCropOrientationForNatural(displaySizeOf(state), baseRotation90Of(state));

/** As the crop is seen: a custom ratio such as 4 : 5 stands while its orientation is "landscape". */
function shownOrientationOf(state: EditorState): CropOrientation {
  const turned = getRotatedCropNaturalSize(displaySizeOf(state), baseRotation90Of(state));
  const { w, h } = cropPixelSizeOf(state.edit, turned);
  // Sides within one pixel of each other count as square and can't tell the orientation, so 3000 ×
  // 3001 falls back to `orientationOf`, while 4000 × 3000 is judged by its pixels. The rotation
  // passed is 0 because `w` and `h` were already measured on the turned picture.
  return Math.abs(w - h) <= 1 ? orientationOf(state) : defaultCropOrientationForNatural({ w, h }, 0);
}

function toggleOrientation(): void {
  // Starts from the edit's orientation, not from the shown one. With a custom 4 : 5 under
  // "landscape" the button shows portrait, and turning that would commit "landscape" again and
  // change nothing.
  const orientation = orientationOf(useEditor.getState());
  commit({ cropOrientation: rotateCropOrientationForQuarterTurn(orientation, 1) });
}

function OrientationButton() {
  const { t } = useI18n();
  const orientation = useEditor(shownOrientationOf);
  const isFree = useEditor(({ edit }) => isFreeShape(edit));
  return (
    <Button disabled={isFree} onClick={toggleOrientation} {...tooltip(t('edit.crop.toggleOrientation'))}>
      {t(`edit.crop.${orientation}`)}
      <Icon shape={ArrowLeftRight} />
    </Button>
  );
}
