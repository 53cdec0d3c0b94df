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

/** For a new connection: of what went on before, the desktop tells again. A reason that the user may be reading stays. */
export function endOutdatedNotice(): void {
  if (!status.notice?.isFailure || status.notice.text === DISCONNECTED) restoreHeaderStatus();
}

export const showFailure = (error: unknown) => showStatus(messageOf(error), { isFailure: true });

export function restoreHeaderStatus(): void {
  clearTimeout(timer);
  update(status, { notice: null });
}
