// What the page script uses of a browser's page. The main process's code must not see the whole of it as global.

export interface PageKeyEvent extends Event {
  readonly key: string;
  readonly code: string;
  /**
   * True for the repeated events of a key that is held down.
   */
  readonly repeat: boolean;
  readonly shiftKey: boolean;
  readonly ctrlKey: boolean;
  readonly altKey: boolean;
  readonly metaKey: boolean;
}

interface PageNavigateEvent extends Event {
  readonly navigationType: string;
  readonly hashChange: boolean;
  /**
   * Null unless the navigation is a download; an empty string still means a download, one without
   * a suggested file name.
   */
  readonly downloadRequest: string | null;
  readonly destination: { readonly url: string; readonly sameDocument: boolean };
}

export interface PageLink extends EventTarget {
  readonly href: string;
  readonly target: string;
}

export interface PageClickEvent extends Event {
  /**
   * 0 is the main button, 1 the middle one.
   */
  readonly button: number;
  readonly shiftKey: boolean;
  readonly ctrlKey: boolean;
  readonly metaKey: boolean;
}

interface PageEvents {
  keydown: PageKeyEvent;
  keyup: PageKeyEvent;
  click: PageClickEvent;
  /**
   * Clicks of buttons other than the main one arrive here, not as `click`.
   */
  auxclick: PageClickEvent;
  focus: Event;
  blur: Event;
  resize: Event;
  beforeunload: Event;
  DOMContentLoaded: Event;
}

/**
 * The name decides the type of the event that `react` receives. A bare boolean as `options` means
 * capturing.
 */
type Listen = <Name extends keyof PageEvents>(
  name: Name,
  react: (event: PageEvents[Name]) => void,
  options?: boolean | { once?: boolean },
) => void;

export interface PageWindow {
  readonly addEventListener: Listen;
  /**
   * Removes a listener only when given the same function and the same capture setting.
   */
  readonly removeEventListener: Listen;
  readonly requestAnimationFrame: (draw: () => void) => void;
  readonly navigation: {
    addEventListener(name: 'navigate', react: (event: PageNavigateEvent) => void): void;
  };
  readonly location: { readonly href: string };
  /**
   * Equals the window itself unless the page is in a frame.
   */
  readonly top: unknown;
  readonly screen: { readonly width: number; readonly height: number };
  readonly devicePixelRatio: number;
  readonly screenX: number;
  readonly screenY: number;
  readonly outerWidth: number;
  readonly outerHeight: number;
  /**
   * This and `fetch` are not readonly, so a script may replace them.
   */
  open: (url?: string | URL, target?: string, features?: string) => unknown;
  fetch: typeof fetch;
}
