/*
 * Defines the brush's commands: the keys or controller name that call them, when they apply, and
 * what they run. The conditions read the stores at each call, so they follow the picture, the
 * section and the selection. Toggling needs only a picture that the brush can work on, while
 * resizing and deleting also need the open section.
 */
import { wheelDelta } from '../../../common/edit/wheelDelta.ts';
import type { Command } from '../../commands/index.ts';
import { showEditHud } from '../session/actions.ts';
import { useEditor } from '../session/editorStore.ts';
import { openSections } from '../session/sections.ts';
import { changeBrushRadius, deleteBrushRegion, exitBrush, toggleBrush } from './brushActions.ts';
import { canUseBrush, currentBrushRepair } from './brushStore.ts';

const HUD_MS = 900;

const isOffered = () => canUseBrush(useEditor.getState());
const isSectionShown = () => isOffered() && openSections.getState().brushRepair;

export const brushCommands = {
  toggleBrush: { id: 'toggleBrush', keys: ['/'], applies: isOffered, run: toggleBrush },
  toggleBrushByController: {
    id: 'toggleBrushByController',
    controllerName: 'brush-repair-toggle',
    applies: isOffered,
    run() {
      // The message depends on the state after the toggle, so the toggle has to run first.
      const isArmed = toggleBrush();
      showEditHud((t) => t(isArmed ? 'edit.hud.healingBrush' : 'edit.hud.healingBrushOff'), null, HUD_MS);
    },
  },
  exitBrush: {
    id: 'exitBrush',
    keys: ['Enter'],
    applies: () => useEditor.getState().brushArmed,
    run: exitBrush,
  },
  // With Shift, most keyboards make braces of the brackets.
  shrinkBrush: {
    id: 'shrinkBrush',
    keys: ['[', '{'],
    repeats: true,
    applies: isSectionShown,
    // The modifiers decide the step. A held key stops at the smallest radius, because
    // setBrushRadius clamps it.
    run: (_, { modifiers }) => changeBrushRadius(-wheelDelta('brushRadius', modifiers)),
  },
  growBrush: {
    id: 'growBrush',
    keys: [']', '}'],
    repeats: true,
    applies: isSectionShown,
    run: (_, { modifiers }) => changeBrushRadius(wheelDelta('brushRadius', modifiers)),
  },
  deleteBrushRegion: {
    id: 'deleteBrushRegion',
    keys: ['Delete', 'Backspace'],
    applies: () => isSectionShown() && currentBrushRepair().activeRegionId !== null,
    // Wrapped, so that the arguments of a command are not taken for a region's id.
    run: () => deleteBrushRegion(),
  },
} satisfies Record<string, Command<unknown>>;
