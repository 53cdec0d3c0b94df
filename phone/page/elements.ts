/** Everything on the page is built as nodes: names, labels and colours from the library never pass through markup. */
import { watch } from './state.ts';

export type Child = Node | string | false | null | undefined;
type Tag = keyof HTMLElementTagNameMap;

export function element<Name extends Tag>(
  tag: Name,
  properties: Partial<HTMLElementTagNameMap[Name]>,
  ...children: Child[]
): HTMLElementTagNameMap[Name] {
  const made = Object.assign(document.createElement(tag), properties);
  fill(made, ...children);
  return made;
}

export function fill(parent: Element, ...children: Child[]): void {
  parent.replaceChildren(...children.flatMap((child) => child || []));
}

export const box = (className: string, ...children: Child[]) => element('div', { className }, ...children);

export const span = (className: string, ...children: Child[]) => element('span', { className }, ...children);

export const button = (properties: Partial<HTMLButtonElement>, ...children: Child[]) =>
  element('button', { type: 'button', ...properties }, ...children);

/** The name of a control that shows only a sign. */
export const named = (name: string) => ({ title: name, ariaLabel: name });

export function swatch(color: string): HTMLElement {
  const made = span('swatch');
  made.style.backgroundColor = color;
  return made;
}

/** Keeps properties of an element in step with the page's states. */
export function bound<Made extends HTMLElement>(made: Made, select: () => NoInfer<Partial<Made>>): Made {
  watch(select, (properties) => Object.assign(made, properties));
  return made;
}

export const shownWhen = <Made extends HTMLElement>(isShown: () => boolean, made: Made): Made => {
  watch(isShown, (shown) => made.toggleAttribute('hidden', !shown));
  return made;
};

/** A button that is lit while `isOn` answers true. */
export function toggle(isOn: () => boolean, properties: Partial<HTMLButtonElement>, ...children: Child[]) {
  return bound(button(properties, ...children), () => ({ ariaPressed: String(isOn()) }));
}

export function switchRow(label: string, isOn: () => boolean, change: (isOn: boolean) => void): HTMLElement {
  const input = element('input', { type: 'checkbox', className: 'switch', role: 'switch' });
  input.onchange = () => {
    change(input.checked);
    // The change may have been refused.
    input.checked = isOn();
  };
  bound(input, () => ({ checked: isOn() }));
  return element('label', { className: 'switch-row' }, label, input);
}

export function selectOf(
  name: string,
  options: readonly (readonly [value: string, label: string])[],
  chosen: () => string,
  choose: (value: string) => void,
): HTMLSelectElement {
  const items = options.map(([value, label]) => element('option', { value }, label));
  const select = element('select', named(name), ...items);
  select.onchange = () => {
    choose(select.value);
    select.value = chosen();
  };
  return bound(select, () => ({ value: chosen() }));
}

/** Whether the target of an event uses keys and the wheel itself. */
export const isFormControl = (target: EventTarget | null) =>
  target instanceof HTMLElement && (target.isContentEditable || target.matches('input, textarea, select'));

const ICON_PATHS = {
  back: 'm15 5-7 7 7 7',
  down: 'm6 9 6 6 6-6',
  grid: 'M4 4h6v6H4zM14 4h6v6h-6zM4 14h6v6H4zM14 14h6v6h-6z',
  search: 'M4 11a7 7 0 1 0 14 0 7 7 0 1 0-14 0M20 20l-4-4',
};

export function icon(name: keyof typeof ICON_PATHS): SVGElement {
  const namespace = 'http://www.w3.org/2000/svg';
  const [svg, path] = [
    document.createElementNS(namespace, 'svg'),
    document.createElementNS(namespace, 'path'),
  ];
  path.setAttribute('d', ICON_PATHS[name]);
  svg.setAttribute('viewBox', '0 0 24 24');
  svg.ariaHidden = 'true';
  svg.append(path);
  return svg;
}
