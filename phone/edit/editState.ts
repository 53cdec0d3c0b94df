/** The page's copy of the shown photo's edit. The edit itself lives in the desktop's editor. */
import { DEFAULT_PARAMS, type EditParams } from '../../common/edit/editParams.ts';
import { isEditMode } from '../page/screen.ts';
import { createState } from '../page/state.ts';
import { DEFAULT_PHONE_CROP, type PhoneCrop } from './cropRecord.ts';
import { CROP_SLIDERS, DEV_SLIDERS, type PhoneSliderKey } from './sliderTable.ts';
import { DEFAULT_TONE, type Tone } from './toneRecord.ts';

export type Tab = 'dev' | 'crop' | 'auto';
export type CropPanel = 'adjust' | 'ratio' | 'direction' | 'rotate';

interface EditState {
  /** Whether the desktop has told the photo's edit. Until then the values here are mere defaults. */
  isKnown: boolean;
  params: EditParams;
  crop: PhoneCrop;
  tone: Tone;
  tab: Tab;
  cropPanel: CropPanel;
  /** The slider that keys, the wheel and a drag on the photo adjust. */
  focusedKey: PhoneSliderKey | null;
  /** The slider under the finger. It keeps its value, whatever the desktop tells. */
  heldKey: PhoneSliderKey | 'amount' | 'autoAmount' | null;
}

export const UNEDITED = { params: DEFAULT_PARAMS, crop: DEFAULT_PHONE_CROP, tone: DEFAULT_TONE };

export const edit = createState<EditState>({
  ...UNEDITED,
  isKnown: false,
  tab: 'dev',
  cropPanel: 'adjust',
  focusedKey: null,
  heldKey: null,
});

export const isCropping = () => isEditMode() && edit.tab === 'crop';

export const slidersOfTab = () => (edit.tab === 'crop' ? CROP_SLIDERS : DEV_SLIDERS);
