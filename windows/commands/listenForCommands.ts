import type { Command } from './command.ts';
import { selectionContext } from './commandContext.ts';
import { keysOf, namesOfPress } from './keyPress.ts';
import { isKeyOfControl, leavePressedControl } from './keysOfControls.ts';
import { runCommand } from './runCommand.ts';

/** While a dialog is open, nothing behind it changes. */
export const isBlockingModalOpen = () => document.querySelector('[data-kivo-modal-blocking="true"]') !== null;

/** Has keys and the buttons of a controller run commands, the first that applies. Returns what ends it. */
export function listenForCommands(commands: readonly Command[]): () => void {
  const press = (event: KeyboardEvent) => {
    if (event.defaultPrevented || event.isComposing || isBlockingModalOpen()) return;
    const names = namesOfPress(event);
    const { target } = event;
    if (target instanceof Element && names.some((name) => isKeyOfControl(name, target))) return;

    const context = selectionContext();
    const settings = context.store.customTagSettings;
    const isMeant = (command: Command) => keysOf(command, settings).some((key) => names.includes(key));
    if (commands.some((command) => isMeant(command) && runCommand(command, context))) event.preventDefault();
  };
  // Before the control acts: the dialog that it may open gives the focus back to where it was.
  const click = (event: MouseEvent) => {
    if (!isBlockingModalOpen()) leavePressedControl(event);
  };
  window.addEventListener('keydown', press);
  window.addEventListener('click', click, { capture: true });

  const endController = window.vexaAPI.onLoupedeckCommand(({ command: name }) => {
    if (isBlockingModalOpen()) return;
    const command = commands.find(({ controllerName }) => controllerName === name);
    if (command) runCommand(command);
  });
  return () => {
    window.removeEventListener('keydown', press);
    window.removeEventListener('click', click, { capture: true });
    endController();
  };
}
