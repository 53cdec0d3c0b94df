import { keyNamesOf } from './keyPress.ts';

const NON_TEXT_INPUTS = ['button', 'checkbox', 'color', 'file', 'image', 'radio', 'range', 'reset', 'submit'];
const TEXT_FIELD = `input${NON_TEXT_INPUTS.map((type) => `:not([type="${type}"])`).join('')}, textarea`;
const EDITABLE = `${TEXT_FIELD}, [contenteditable]:not([contenteditable="false"])`;
const CLICKABLE = `:is(button, select, summary, a[href], input, [role="separator"], [role="treeitem"]):not(${TEXT_FIELD})`;

/** Which keys a control that has the focus needs for itself. Those with `Mod` are never its own. */
const CONTROLS: readonly (readonly [selector: string, keys: RegExp])[] = [
  [EDITABLE, /./],
  ['select, [role="listbox"], [role="combobox"], [role="menu"], [role="tree"]', /^(.|Arrow.+|Space)$/],
  // An option has the focus while the list of a select is open.
  ['option', /^(Escape|Enter|Tab)$/],
  ['input[type="range"], input[type="radio"], [role="slider"], [role="separator"]', /^Arrow/],
  ['button, a[href], summary, input, [role="button"], [role="switch"], [role="checkbox"]', /^Space$/],
];

/** Whether a key belongs to the element that it was pressed in. */
export function isKeyOfControl(key: string, element: Pick<Element, 'closest'>): boolean {
  return (
    !key.startsWith('Mod+') &&
    CONTROLS.some(([selector, keys]) => element.closest(selector) !== null && keys.test(key))
  );
}

export const isInTextField = (element: Pick<Element, 'closest'>) => element.closest(EDITABLE) !== null;

/** With the focus elsewhere, the browser would undo what was last typed into some text field, and jump there. */
export function keepUndoInTextFields(event: KeyboardEvent): void {
  const isUndo = keyNamesOf(event).some((name) => name === 'Mod+Z' || name === 'Mod+Y');
  const { target } = event;
  if (isUndo && !(target instanceof Element && isInTextField(target))) event.preventDefault();
}

/**
 * After a click with the pointer, gives the keys back to the photographs. A control that was reached by key, or is
 * pressed through a screen reader, keeps the focus.
 */
export function blurClickedControl({ detail: clickCount }: MouseEvent): void {
  const { activeElement, body } = document;
  if (clickCount === 0 || !(activeElement instanceof HTMLElement)) return;
  // After a click on something that can't have the focus, such as a heading, the page itself has it.
  if (activeElement === body || activeElement.matches(CLICKABLE)) blurControl(activeElement);
}

/** Moves the focus to the grid, if there is one, so that Page Down and similar keys scroll it. */
export function blurControl(control: HTMLElement): void {
  control.blur();
  document.querySelector<HTMLElement>('[data-takes-keys]')?.focus({ preventScroll: true });
}
