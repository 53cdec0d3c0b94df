/** The short-lived texts over the picture, for those who work by key or knob and don't look at the sidebar. */
import {
  ALL_SLIDER_KEYS,
  formatSliderForDisplay,
  isSliderKey,
  SLIDER_DEF_MAP,
  type SliderKey,
} from '../../../common/edit/editParams.ts';
import { useI18n } from '../../i18n/index.ts';
import { isSliderOffered } from '../commands/sliders.ts';
import { type EditorState, useEditor } from '../session/editorStore.ts';
import styles from './PreviewArea.module.css';

/**
 * Stays away while a slider is focused, when the drum can show the value instead. The key makes
 * React replace the element for a new message rather than change its text in place.
 */
export function Hud() {
  const { t } = useI18n();
  const hud = useEditor((state) => (state.focusedSlider === null ? state.hud : null));
  return (
    hud && (
      <div key={hud.key} className={styles.hud} role="status">
        <div className={styles.name}>{hud.text(t)}</div>
        {hud.value && <div className={styles.value}>{hud.value}</div>}
      </div>
    )
  );
}

/**
 * The crop size counts only while cropping is on. The neighbours come from this list too, so the
 * drum passes over sliders that are not offered.
 */
const drumKeysOf = (state: EditorState) =>
  ALL_SLIDER_KEYS.filter((key) => isSliderOffered(key, state) && (key !== 'cropSize' || state.cropEnabled));

/**
 * The focus can be on something that is not a slider, or on one that is not in the list. Both give
 * null, so `DrumRows` can rely on finding its slider among the keys.
 */
function drumSliderOf(state: EditorState): SliderKey | null {
  const { drumVisible, focusedSlider: key } = state;
  return drumVisible && isSliderKey(key) && drumKeysOf(state).includes(key) ? key : null;
}

/** The focused slider between its neighbours. */
export function Drum() {
  const slider = useEditor(drumSliderOf);
  return slider && <DrumRows slider={slider} />;
}

function DrumRows({ slider }: { slider: SliderKey }) {
  const { t } = useI18n();
  const value = useEditor(({ edit }) => edit.params[slider]);
  // Read without subscribing: the filter makes a new array each time, which as a selector would
  // look like a change at every call. It is read again whenever the slider or its value changes.
  const keys = drumKeysOf(useEditor.getState());
  const labelAt = (offset: number) => {
    // Before the first and after the last slider the index finds nothing, and that neighbour's row
    // stays empty.
    const key = keys[keys.indexOf(slider) + offset];
    return key && t(SLIDER_DEF_MAP[key].label);
  };
  return (
    <div className={styles.drum} data-drum>
      <div className={styles.neighbour}>{labelAt(-1)}</div>
      <div role="status">
        <div className={styles.name}>{labelAt(0)}</div>
        <div className={styles.value}>{formatSliderForDisplay(slider, value)}</div>
      </div>
      <div className={styles.neighbour}>{labelAt(1)}</div>
    </div>
  );
}
