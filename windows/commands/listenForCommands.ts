import { combineDisposers } from '../../common/base/combineDisposers.ts';
import { useFileStore } from '../state/index.ts';
import { type Command, type CommandInput, isApplicable, PLAIN_INPUT, runCommand } from './command.ts';
import { blurClickedControl, isInTextField, isKeyOfControl, keepUndoInTextFields } from './focusedControl.ts';
import { keyNamesOf, keysOf } from './keyPress.ts';

/**
 * The order of precedence. Of the screens that are active, only the first gets keys and controller input. What it doesn't
 * take goes to the scope `window`, except that the editor keeps the whole keyboard to itself.
 */
const SCREENS = ['editor', 'viewer', 'browser'] as const;

export interface CommandSet<Context> {
  readonly scope: (typeof SCREENS)[number] | 'window';
  readonly commands: readonly Command<Context>[];
  /** Called for each input, so that commands see the state of that moment. */
  readonly getContext: () => Context;
  /** For a screen that comes and goes without being mounted. Otherwise a set is active as long as it is registered. */
  readonly isActive?: () => boolean;
}

/** A command tied to its context, so that those of different screens fit into one list. */
interface BoundCommand
  extends Pick<Command, 'keys' | 'repeats' | 'controllerName' | 'knobTurn' | 'knobPress'> {
  readonly applies: () => boolean;
  readonly run: (input: CommandInput) => boolean;
  readonly release: (() => void) | undefined;
}

interface Registration extends Pick<CommandSet<unknown>, 'scope' | 'isActive'> {
  readonly commands: readonly BoundCommand[];
}

const registrations = new Set<Registration>();
/** By `KeyboardEvent.code`, which stays the same when Shift changes while the key is down. */
const heldCommands = new Map<string, BoundCommand>();
let removeListeners: (() => void) | undefined;

/** While a dialog is open, nothing behind it changes. */
export const isBlockingModalOpen = () => document.querySelector('[data-kivo-modal-blocking="true"]') !== null;

/** Lets keyboard and controller run a set of commands. Whoever mounts a screen calls it. Returns what unregisters the set. */
export function listenForCommands<Context>(set: CommandSet<Context>): () => void {
  const commands = set.commands.map(
    (command): BoundCommand => ({
      ...command,
      applies: () => isApplicable(command, set.getContext()),
      run: (input) => runCommand(command, set.getContext(), input),
      release: command.release && (() => command.release?.(set.getContext())),
    }),
  );
  const registration = { scope: set.scope, isActive: set.isActive, commands };
  registrations.add(registration);
  removeListeners ??= addListeners();

  return () => {
    for (const [code, command] of heldCommands) if (commands.includes(command)) releaseKey(code);
    registrations.delete(registration);
    if (registrations.size > 0) return;
    removeListeners?.();
    removeListeners = undefined;
  };
}

function addListeners(): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  window.addEventListener('keydown', onKeyDown, { signal });
  window.addEventListener('keydown', keepUndoInTextFields, { signal });
  window.addEventListener('keyup', ({ code }) => releaseKey(code), { signal, capture: true });
  window.addEventListener('blur', releaseAllKeys, { signal });
  // In the capture phase, before the control acts: a dialog that it opens gives the focus back to where it was before.
  window.addEventListener('click', onClick, { signal, capture: true });

  const api = window.vexaAPI;
  return combineDisposers([
    () => listening.abort(),
    api.onLoupedeckCommand(({ command }) => onController('controllerName', command)),
    api.onLoupedeckKnobPress(({ key }) => onController('knobPress', key)),
    api.onLoupedeckKnobDelta(({ key, direction, ticks, modifiers }) =>
      onController('knobTurn', key, { delta: direction * ticks, modifiers }),
    ),
  ]);
}

const activeSets = () => [...registrations].filter(({ isActive }) => isActive?.() ?? true);

const frontScreenOf = (active: readonly Registration[]) =>
  SCREENS.find((screen) => active.some(({ scope }) => scope === screen));

/** The commands that an input can reach, a list for each scope, in the order of precedence. */
function reachableCommands(source: 'keyboard' | 'controller'): BoundCommand[][] {
  const active = activeSets();
  const front = frontScreenOf(active);
  const scopes = front === 'editor' && source === 'keyboard' ? [front] : [front, 'window'];
  return scopes.map((scope) => active.flatMap((set) => (set.scope === scope ? set.commands : [])));
}

function onKeyDown(event: KeyboardEvent): void {
  if (event.defaultPrevented || event.isComposing || isBlockingModalOpen()) return;
  const isEditing = frontScreenOf(activeSets()) === 'editor';
  const names = keyNamesOf(event, isEditing);
  const { target } = event;
  if (target instanceof Element) {
    // In a text field, the editor's undo and paste would act on the photograph instead of the text.
    if (isEditing && isInTextField(target)) return;
    if (names.some((name) => isKeyOfControl(name, target))) return;
  }

  const candidates = reachableCommands('keyboard').flatMap((commands) => commandsForKey(commands, names));
  if (candidates.some((command) => runByKey(command, event))) event.preventDefault();
}

/** Only the most exact name that a command lists counts: `Mod+Shift+Z` never falls back on the command for `Mod+Z`. */
function commandsForKey(commands: readonly BoundCommand[], names: readonly string[]): BoundCommand[] {
  const settings = useFileStore.getState().customTagSettings;
  const matches = names.map((name) => commands.filter((command) => keysOf(command, settings).includes(name)));
  return matches.find((found) => found.length > 0) ?? [];
}

function runByKey(
  command: BoundCommand,
  { code, repeat, shiftKey, altKey, metaKey }: KeyboardEvent,
): boolean {
  if (repeat && !command.repeats) return command.applies();
  const hasRun = command.run({ ...PLAIN_INPUT, modifiers: { shiftKey, altKey, metaKey } });
  if (hasRun && command.release) heldCommands.set(code, command);
  return hasRun;
}

function releaseKey(code: string): void {
  const command = heldCommands.get(code);
  heldCommands.delete(code);
  command?.release?.();
}

function releaseAllKeys(): void {
  for (const code of heldCommands.keys()) releaseKey(code);
}

function onClick(event: MouseEvent): void {
  if (!isBlockingModalOpen()) blurClickedControl(event);
}

function onController(
  trigger: 'controllerName' | 'knobTurn' | 'knobPress',
  name: string,
  input = PLAIN_INPUT,
): void {
  if (isBlockingModalOpen()) return;
  for (const command of reachableCommands('controller').flat()) {
    if (command[trigger] === name && command.run(input)) return;
  }
}
