/** What the status line says in place of the photo's name or the library's count. */
import { messageOf } from '../../common/base/errors.ts';
import { createState, update } from './state.ts';

const PASSING_MS = 1600;
/** What every request says that finds no connection. */
export const DISCONNECTED = 'Disconnected';

export const status = createState<{ notice: { text: string; isFailure: boolean } | null }>({ notice: null });

let timer: ReturnType<typeof setTimeout> | undefined;

export function showStatus(text: string, { isFailure = false, isPassing = false } = {}): void {
  clearTimeout(timer);
  update(status, { notice: { text, isFailure } });
  if (isPassing) timer = setTimeout(restoreHeaderStatus, PASSING_MS);
}

/**
 * To be called for a new connection. A notice of work in progress ends, since the desktop tells of that again. An error
 * stays, since the user may be reading it.
 */
export function endOutdatedNotice(): void {
  if (!status.notice?.isFailure || status.notice.text === DISCONNECTED) restoreHeaderStatus();
}

export const showFailure = (error: unknown) => showStatus(messageOf(error), { isFailure: true });

export function restoreHeaderStatus(): void {
  clearTimeout(timer);
  update(status, { notice: null });
}
