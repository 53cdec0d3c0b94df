/*
 * Lays out the adjustments in titled groups and ties each slider to the editor's store. A row
 * reads its value and its focus from there, and sends a move back through `commitParams` with
 * nothing but its own key.
 */
import { SLIDER_DEF_MAP, SLIDER_GROUPS, type SliderKey } from '../../../../common/edit/editParams.ts';
import { isHlgHeifAllowedSliderKey } from '../../../../common/export/hlgHeif.ts';
import { useI18n } from '../../../i18n/index.ts';
import { commitParams } from '../../session/commit.ts';
import { useEditor } from '../../session/editorStore.ts';
import { isNikonHlgSdkEditMode } from '../../session/selectors.ts';
import panel from '../panel.module.css';
import styles from './Slider.module.css';
import { Slider } from './Slider.tsx';

export function SliderGroups() {
  const { t } = useI18n();
  return SLIDER_GROUPS.map(({ label, keys }) => (
    <section key={label} className={styles.group}>
      <h3 className={panel.heading}>{t(label)}</h3>
      <SliderRows keys={keys} />
    </section>
  ));
}

/** The rows of those sliders that the still's mode offers. */
export function SliderRows({ keys }: { keys: readonly SliderKey[] }) {
  // The filter applies in this mode alone. A group whose sliders are all filtered out still shows
  // its heading.
  const isLimited = useEditor(isNikonHlgSdkEditMode);
  return (
    <div className={styles.rows}>
      {keys
        .filter((key) => !isLimited || isHlgHeifAllowedSliderKey(key))
        .map((key) => (
          <SliderRow key={key} sliderKey={key} />
        ))}
    </div>
  );
}

/**
 * React keeps `key` for itself and doesn't pass it on, hence the second prop.
 */
function SliderRow({ sliderKey: key }: { sliderKey: SliderKey }) {
  // Selecting single values spares the other rows: when the focus goes from exposure to contrast,
  // just those two render again.
  const value = useEditor(({ edit }) => edit.params[key]);
  const focused = useEditor(({ focusedSlider }) => focusedSlider === key);
  return (
    <Slider
      def={SLIDER_DEF_MAP[key]}
      value={value}
      focused={focused}
      onFocus={() => useEditor.setState({ focusedSlider: key })}
      onChange={(next) => commitParams({ [key]: next })}
    />
  );
}
