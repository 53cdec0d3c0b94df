/** All that keys, buttons and menus do in the editor, apart from the sidebar's own controls. */
import { DEFAULT_PARAMS } from '../../../common/edit/editParams.ts';
import { markingCommands, ratingCommands, ratingToggles } from '../../commands/index.ts';
import type { LabelKey } from '../../i18n/index.ts';
import { applyAutoMode } from '../auto/autoGeometry.ts';
import { handleAuto } from '../auto/autoTone.ts';
import { brushCommands } from '../brush/brushCommands.ts';
import { applyEditClipboardToTargets } from '../clipboard/clipboardActions.ts';
import { showEditHud } from '../session/actions.ts';
import { commitParams, handleRedo, handleUndo } from '../session/commit.ts';
import { openDialog } from '../session/dialogs.ts';
import { useEditor } from '../session/editorStore.ts';
import { navigateStill } from '../session/navigation.ts';
import { saveCurrentEdits } from '../session/saving.ts';
import { toggleCrop } from './cropTool.ts';
import type { EditorCommand, EditorContext } from './editorContext.ts';
import { handleQuickExport, openExportDialog, queueExportTargets } from './exporting.ts';
import { focusNextSlider, focusSlider, nudgeSlider, resetSlider } from './sliders.ts';

const DOUBLE_PRESS_MS = 400;
const MODE_FLASH_MS = 800;

/** A letter's key, also with Shift or Alt, which may still be held from moving a slider in coarse or fine steps. */
const letter = (key: string) => [key, `Shift+${key}`, `Alt+${key}`, `Alt+Shift+${key}`];

const hasTargets = ({ targets }: EditorContext) => targets.length > 0;
const hasFocus = ({ editor }: EditorContext) => editor.focusedSlider !== null;
const clearFocus = () => useEditor.setState({ focusedSlider: null });

/** The host may take over at once: the save has read the edit before it first waits, and reports a failure itself. */
function leave(handBack: (() => void) | undefined): void {
  void saveCurrentEdits();
  handBack?.();
}

function confirm({ editor }: EditorContext): void {
  if (editor.cropEnabled) toggleCrop(false);
  clearFocus();
}

/**
 * C opens the crop tool at the slider for the crop's size, X at the one for straightening. While the tool is open, each
 * moves the focus from the other's slider to its own, and otherwise closes the tool.
 */
function switchCropTool({ editor }: EditorContext, slider: 'cropSize' | 'rotation', offText: LabelKey): void {
  const other = slider === 'cropSize' ? 'rotation' : 'cropSize';
  if (editor.cropEnabled && editor.focusedSlider !== other) {
    toggleCrop(false);
    if (editor.focusedSlider === slider) clearFocus();
    showEditHud((t) => t(offText), null, MODE_FLASH_MS);
    return;
  }
  if (!editor.cropEnabled) toggleCrop(true);
  focusSlider(slider);
}

let lastPressAt = -Infinity;

function resetOnSecondPress({ editor }: EditorContext): void {
  const now = Date.now();
  const isSecond = now - lastPressAt < DOUBLE_PRESS_MS;
  lastPressAt = isSecond ? -Infinity : now;
  if (isSecond) resetSlider(editor.focusedSlider);
}

const showOriginal = (id: string, key: string, previewingOriginal: 'tone' | 'full'): EditorCommand => ({
  id,
  keys: letter(key),
  run: () => useEditor.setState({ previewingOriginal }),
  release: () => useEditor.setState({ previewingOriginal: false }),
});

const nudge = (id: string, key: string, direction: -1 | 1): EditorCommand => ({
  id,
  keys: letter(key),
  repeats: true,
  applies: hasFocus,
  run: ({ editor }, { modifiers }) => nudgeSlider(editor.focusedSlider, direction, modifiers),
});

export const editorCommands = {
  undo: { id: 'undo', label: 'edit.undo', keys: ['Mod+Z'], repeats: true, run: () => handleUndo() },
  redo: {
    id: 'redo',
    label: 'edit.redo',
    keys: ['Mod+Shift+Z', 'Mod+Y'],
    repeats: true,
    run: () => handleRedo(),
  },
  copy: {
    id: 'copySettings',
    label: 'edit.copy.withShortcut',
    keys: ['Mod+C'],
    run: () => openDialog({ kind: 'copy' }),
  },
  paste: {
    id: 'pasteSettings',
    label: 'edit.paste.withShortcut',
    keys: ['Mod+V'],
    applies: (context) => context.store.editClipboard !== null && hasTargets(context),
    run: ({ store: { editClipboard }, targets }) =>
      editClipboard && applyEditClipboardToTargets(editClipboard, targets),
  },
  quickExport: {
    id: 'quickExport',
    keys: ['Mod+L'],
    applies: hasTargets,
    run: ({ targets }) => handleQuickExport(targets),
  },
  queueExport: {
    id: 'queueExport',
    label: 'edit.export.withShortcut',
    applies: hasTargets,
    run: ({ targets }) => queueExportTargets(targets),
  },
  export: {
    id: 'openExportDialog',
    label: 'edit.export.ellipsis',
    applies: hasTargets,
    run: ({ targets }) => openExportDialog(targets),
  },

  previous: { id: 'previousEdit', keys: ['ArrowLeft'], repeats: true, run: () => navigateStill(-1) },
  next: { id: 'nextEdit', keys: ['ArrowRight'], repeats: true, run: () => navigateStill(1) },
  close: { id: 'closeEditor', run: ({ host }) => leave(host?.onClose) },
  backToThumbnails: { id: 'backToThumbnails', run: ({ host }) => leave(host?.onBackToThumbnails) },
  stepBack: {
    id: 'deselectOrClose',
    keys: ['Escape'],
    run: (context) => (hasFocus(context) ? clearFocus() : leave(context.host?.onClose)),
  },
  confirm: {
    id: 'confirmTool',
    keys: ['Enter'],
    sharesKeysWith: brushCommands.exitBrush.id,
    applies: (context) => context.editor.cropEnabled || hasFocus(context),
    run: confirm,
  },
  // Tab does nothing. A button with the focus would take Space and the arrows away from the picture.
  keepFocus: { id: 'keepFocus', keys: ['Tab'], run() {} },

  originalTone: showOriginal('showOriginalTone', 'F', 'tone'),
  fullOriginal: showOriginal('showFullOriginal', 'G', 'full'),
  crop: {
    id: 'crop',
    keys: letter('C'),
    run: (context) => switchCropTool(context, 'cropSize', 'edit.hud.cropOff'),
  },
  straighten: {
    id: 'straighten',
    keys: letter('X'),
    run: (context) => switchCropTool(context, 'rotation', 'edit.hud.straightenOff'),
  },
  autoToneAgain: { id: 'autoToneAsBefore', keys: letter('B'), run: () => handleAuto('key') },
  autoTone: { id: 'autoTone', label: 'edit.autoTone.withShortcut', run: () => handleAuto('button') },
  autoLevel: { id: 'autoLevel', label: 'edit.autoLevel', run: () => applyAutoMode('tilt') },

  previousSlider: {
    id: 'previousSlider',
    keys: ['ArrowUp', ...letter('A')],
    repeats: true,
    run: () => focusNextSlider(-1),
  },
  nextSlider: {
    id: 'nextSlider',
    keys: ['ArrowDown', ...letter('Z')],
    repeats: true,
    run: () => focusNextSlider(1),
  },
  lower: nudge('lowerSlider', 'S', -1),
  raise: nudge('raiseSlider', 'D', 1),
  // Holding the key counts as pressing it twice.
  resetByKey: {
    id: 'resetOnSecondPress',
    keys: ['Space'],
    repeats: true,
    applies: hasFocus,
    run: resetOnSecondPress,
  },
  resetSlider: {
    id: 'resetSlider',
    label: 'edit.resetParameter',
    applies: (context) => hasFocus(context) && context.editor.focusedSlider !== 'trim',
    run: ({ editor }) => resetSlider(editor.focusedSlider),
  },
  resetSliders: {
    id: 'resetSliders',
    label: 'edit.resetAll',
    run: () => commitParams(DEFAULT_PARAMS),
  },
} satisfies Record<string, EditorCommand>;

/** The brush comes first: while it is armed, Enter is its own. */
export const allEditorCommands: readonly EditorCommand[] = [
  ...Object.values(brushCommands),
  ...Object.values(editorCommands),
  ...ratingToggles,
  // A controller's stars and labels are for browser and viewer, which may be open in another window.
  ...markingCommands
    .filter((command) => !ratingCommands.includes(command))
    .map((command) => ({ ...command, controllerName: undefined })),
];
