/** A key as Electron describes it to the main process. */
export interface KeyPress {
  readonly type: 'keyDown' | 'keyUp';
  readonly key: string;
  readonly code: string;
  readonly isAutoRepeat: boolean;
  readonly shift: boolean;
  readonly control: boolean;
  readonly alt: boolean;
  readonly meta: boolean;
}

/** Where a window is on the screen, and how large that is. */
export interface Geometry {
  readonly window: { x: number; y: number; width: number; height: number };
  readonly screen: { width: number; height: number; scaleFactor: number };
}

/** What the shell's own script in a page reports about it. */
export interface PageReportDetails {
  'first-frame': null;
  focus: null;
  blur: null;
  geometry: Geometry;
  key: { press: KeyPress; isHandled: boolean };
  /** The page wants to go elsewhere, or to open another window. */
  leave: { url: string };
  open: { url: string };
}
export type PageReport = {
  [Name in keyof PageReportDetails]: readonly [kind: 'report', name: Name, details: PageReportDetails[Name]];
}[keyof PageReportDetails];

export type FromPage =
  | readonly [kind: 'request', id: number, channel: string, sent: unknown[]]
  | readonly [kind: 'notice', channel: string, sent: unknown[]]
  | PageReport;

export type ToPage =
  | readonly [kind: 'answer', id: number, value: unknown]
  | readonly [kind: 'failure', id: number, text: string]
  | readonly [kind: 'push', channel: string, values: unknown[]];
