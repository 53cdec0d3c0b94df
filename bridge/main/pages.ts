// The windows that are open, as far as messages are concerned: each is registered with its kind when it is
// created, since its page's address is still empty while it loads.

export type PageKind = 'main' | 'preview' | 'remote-edit-worker';

/** A window's page as the main process addresses it. Its identity does not change while the window exists. */
export interface Page {
  readonly id: number;
  readonly kind: PageKind;
  isDestroyed(): boolean;
  send(channel: string, ...values: unknown[]): void;
}

const pages = new Map<number, Page>();

export function addPage(page: Page): void {
  pages.set(page.id, page);
}

export function removePage(id: number): void {
  pages.delete(id);
}

export function pageById(id: number): Page | undefined {
  return pages.get(id);
}

/** All pages that can still receive something, in the order in which their windows were created. */
export function livePages(): Page[] {
  return [...pages.values()].filter((page) => !page.isDestroyed());
}

export function mainPage(): Page | undefined {
  return livePages().find((page) => page.kind === 'main');
}
