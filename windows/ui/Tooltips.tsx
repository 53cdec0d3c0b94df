import { useEffect, useRef, useState } from 'react';
import { colorSchemeStyle } from './colorSchemeStyle.ts';
import { formatShortcut } from './formatShortcut.ts';
import styles from './Tooltips.module.css';

const SHOW_DELAY_MS = 500;
/** Whoever has just read one tooltip gets the next one at once. */
const SKIP_DELAY_WITHIN_MS = 300;

interface Shown {
  target: HTMLElement;
  text: string;
  shortcut?: string;
}

/** What an element marked by `tooltip` or `tooltipWhenCut` has to say just now. */
function tooltipOf(element: EventTarget | null): Shown | undefined {
  const target =
    element instanceof Element ? element.closest('[data-tooltip], [data-tooltip-when-cut]') : null;
  if (!(target instanceof HTMLElement)) return undefined;
  const { tooltip, shortcut } = target.dataset;
  if (tooltip) return { target, text: tooltip, shortcut };
  const isCut = target.scrollWidth > target.clientWidth || target.scrollHeight > target.clientHeight + 1;
  return isCut ? { target, text: target.textContent } : undefined;
}

/** Shows the tooltips of a whole page, so that thousands of elements can have one for the price of an attribute. */
export function Tooltips() {
  const [shown, setShown] = useState<Shown>();
  const bubble = useRef<HTMLDivElement>(null);

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let target: HTMLElement | undefined;
    let isShowing = false;
    let hiddenAt = -Infinity;

    const show = (next: Shown) => {
      isShowing = true;
      setShown(next);
    };
    const hide = () => {
      clearTimeout(timer);
      if (!isShowing) return;
      isShowing = false;
      hiddenAt = performance.now();
      setShown(undefined);
    };
    const follow = (event: Event) => {
      const next = tooltipOf(event.target);
      if (next?.target === target) return;
      target = next?.target;
      hide();
      if (!next) return;
      const isStillReading = performance.now() - hiddenAt < SKIP_DELAY_WITHIN_MS;
      timer = setTimeout(show, isStillReading ? 0 : SHOW_DELAY_MS, next);
    };
    const followFocus = (event: FocusEvent) => {
      if (event.target instanceof Element && event.target.matches(':focus-visible')) follow(event);
    };

    const listeners = new AbortController();
    const options = { capture: true, passive: true, signal: listeners.signal };
    document.addEventListener('pointerover', follow, options);
    document.addEventListener('focusin', followFocus, options);
    for (const type of ['pointerdown', 'keydown', 'wheel', 'focusout']) {
      document.addEventListener(type, hide, options);
    }
    document.documentElement.addEventListener('pointerleave', hide, options);
    return () => {
      listeners.abort();
      clearTimeout(timer);
    };
  }, []);

  useEffect(() => {
    if (shown) bubble.current?.showPopover({ source: shown.target });
  }, [shown]);

  if (!shown) return null;
  return (
    <div
      ref={bubble}
      popover="manual"
      role="tooltip"
      className={styles.tooltip}
      style={colorSchemeStyle(shown.target)}
      key={shown.text}
    >
      {shown.text}
      {shown.shortcut && <kbd className={styles.keys}>{formatShortcut(shown.shortcut)}</kbd>}
    </div>
  );
}
