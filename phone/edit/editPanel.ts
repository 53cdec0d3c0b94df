/*
 * Builds the edit panel with its three tabs and the folding panels of the Crop tab. The elements
 * are made once and then follow the shared `edit` state: a click goes to a function that changes
 * the state, and the bindings bring the new state back to the page. No control keeps a value here.
 */
import './editPanel.css';
import { CROP_PRESETS, type CropOrientation } from '../../common/edit/crop.ts';
import {
  bound,
  box,
  button,
  type Child,
  icon,
  selectOf,
  shownWhen,
  switchRow,
  toggle,
} from '../page/elements.ts';
import { update } from '../page/state.ts';
import { displaySize } from '../viewer/picture.ts';
import {
  canCrop,
  cropCommandGuard,
  rotateQuarter,
  setAutoCrop,
  setCropOrientation,
  setCropPreset,
} from './cropping.ts';
import { orientationOf } from './cropRecord.ts';
import { listenForEditWheel } from './editKeys.ts';
import { type CropPanel, edit, type Tab } from './editState.ts';
import { createSliderRow } from './sliderRow.ts';
import { CROP_SLIDERS, DEV_SLIDERS } from './sliderTable.ts';
import { chooseTab, resetAllEdits } from './tabs.ts';
import { createAutoToneControls, createToneControls } from './toneControls.ts';

/** All other presets are called by their ratios. */
const PRESET_NAMES: Record<string, string> = { free: 'Free', orig: 'Original' };

export function createEditPanel(): HTMLElement {
  // Adds a listener to the document with each call, so a second panel would make the wheel count
  // twice.
  listenForEditWheel();
  const tabButton = (tab: Tab, name: string) =>
    toggle(() => edit.tab === tab, { onclick: () => chooseTab(tab) }, name);
  const reset = button({ onclick: resetAllEdits }, 'Reset');
  const isKnown = () => edit.isKnown;
  return box(
    'edit-panel',
    box('tabs', tabButton('dev', 'Dev'), tabButton('crop', 'Crop'), tabButton('auto', 'Auto'), reset),
    tabBody('dev', isKnown, ...DEV_SLIDERS.map(createSliderRow), createToneControls()),
    tabBody('crop', canCrop, ...createCropPanels()),
    tabBody('auto', isKnown, createAutoToneControls()),
  );
}

/**
 * A tab's content is hidden while another tab is chosen, and inert while it may not be used yet.
 * The chosen tab thus stays visible, but cannot be operated on default values before the photo's
 * edit has arrived.
 */
function tabBody(tab: Tab, isReady: () => boolean, ...content: Child[]): HTMLElement {
  return bound(box('tab-body', ...content), () => ({ hidden: edit.tab !== tab, inert: !isReady() }));
}

function createCropPanels(): HTMLElement[] {
  const presets = CROP_PRESETS.map(({ key }) => [key, PRESET_NAMES[key] ?? key] as const);
  const direction = (orientation: CropOrientation, name: string) =>
    toggle(
      () => orientationOf(edit.crop, displaySize()) === orientation,
      { onclick: () => setCropOrientation(orientation) },
      name,
    );
  // The crop commands behind this switch, the ratio, the direction and the turns do nothing while
  // `cropCommandGuard` is on.
  const autoCrop = switchRow('Auto Crop', () => edit.crop.autoCropEnabled, setAutoCrop);
  return [
    cropPanel('adjust', 'Adjust', autoCrop, ...CROP_SLIDERS.map(createSliderRow)),
    cropPanel(
      'ratio',
      'Crop Ratio',
      box(
        'button-row',
        selectOf('Crop Ratio', presets, () => edit.crop.cropPreset, setCropPreset),
      ),
    ),
    cropPanel(
      'direction',
      'Frame Direction',
      box('button-row', direction('landscape', 'Landscape'), direction('portrait', 'Portrait')),
    ),
    cropPanel(
      'rotate',
      'Rotate Image',
      box(
        'button-row',
        button({ title: 'Rotate 90° left', onclick: () => rotateQuarter(-1) }, 'CCW'),
        button({ title: 'Rotate 90° right', onclick: () => rotateQuarter(1) }, 'CW'),
      ),
    ),
  ];
}

function cropPanel(panel: CropPanel, title: string, ...content: Child[]): HTMLElement {
  // One field holds the open panel, so opening one closes the other, and a press on the open one
  // leaves it open.
  const isOpen = () => edit.cropPanel === panel;
  const open = () => {
    // The release of a drag on the crop frame may land on a heading, which must not open then.
    if (!cropCommandGuard.isOn()) update(edit, { cropPanel: panel });
  };
  const head = bound(button({ onclick: open }, title, icon('down')), () => ({
    ariaExpanded: String(isOpen()),
  }));
  return box('crop-panel', head, shownWhen(isOpen, box('crop-panel-body', ...content)));
}
