/** The page's states are plain records, changed only through `update`. What is on the screen follows through `watch`. */
import { shallow } from 'zustand/vanilla/shallow';

const watchers: (() => void)[] = [];
let isRedrawPending = false;

export const createState = <State extends object>(initial: State): Readonly<State> => ({ ...initial });

/** The changes of one event are drawn together, before the browser paints. */
export function update<State extends object>(state: Readonly<State>, change: NoInfer<Partial<State>>): void {
  Object.assign(state, change);
  if (isRedrawPending) return;
  isRedrawPending = true;
  queueMicrotask(() => {
    isRedrawPending = false;
    for (const watcher of watchers) watcher();
  });
}

/** Draws at once, and whenever the selected value, or a member of it, has changed. It lasts as long as the page. */
export function watch<Value>(select: () => Value, draw: (value: Value) => void): void {
  let drawn = select();
  draw(drawn);
  watchers.push(() => {
    const value = select();
    if (shallow(value, drawn)) return;
    drawn = value;
    draw(value);
  });
}
