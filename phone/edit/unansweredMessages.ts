/** Sends messages to the desktop, and keeps them until the desktop has answered. */
import { delay, omit } from 'es-toolkit';
import type { RemoteFileId } from '../../common/remote/library.ts';
import type { RemoteParams } from '../../common/remote/messages.ts';
import { preferences } from '../page/preferences.ts';
import { screen } from '../page/screen.ts';
import { DISCONNECTED } from '../page/status.ts';
import { send } from '../server/socket.ts';

const ANSWER_MS = 10_000;

export interface Control {
  action: string;
  params?: RemoteParams;
  crop?: object;
  reason?: string;
}

type LastingMessage =
  | ({ type: 'remote-control' } & Control)
  | { type: 'commit-params'; action?: undefined; params: RemoteParams; crop?: object; reason: string };

interface Unanswered {
  fileId: RemoteFileId;
  message: LastingMessage;
  madeAt: number;
}

/**
 * The messages that the desktop has not answered yet, by id. After a lost connection they are sent again, if need be by
 * a new page: phones drop pages that rest in the background.
 */
const unanswered = new Map(Object.entries(preferences.unanswered.read() as Record<string, Unanswered>));

/**
 * Notes that a message is unanswered or, without `message`, that it was answered. Other pages on this phone store their
 * messages in the same place, so only this one is changed there.
 */
function keep(messageId: string, message?: Unanswered): void {
  if (message) unanswered.set(messageId, message);
  else unanswered.delete(messageId);
  preferences.unanswered.write({ ...omit(preferences.unanswered.read(), [messageId]), [messageId]: message });
}

/** Functions to call after each answer of the desktop. */
const listeners = new Set<() => void>();

/** `madeAt` is when the user has made the change. What was changed at the desk since then stays as it is. */
export function sendUntilAnswered(message: LastingMessage, madeAt = Date.now()): boolean {
  const fileId = screen.file?.id;
  if (!fileId) return false;
  if (message.action === 'reset-all') forgetUnanswered(fileId);
  // Among messages of the same action, such as those that set the amount of an auto tone, only the last one counts.
  // This does not hold for `set-params`, since two messages may set different sliders.
  else if (message.action && message.action !== 'set-params') forgetUnanswered(fileId, message.action);
  // A page that is not served securely has no `randomUUID`.
  const messageId = String(Math.random());
  const unansweredMessage = { fileId, message, madeAt };
  keep(messageId, unansweredMessage);
  return sendKept(messageId, unansweredMessage);
}

/** Tells the desktop how old the message is, not when it was made, since the clocks of phone and desktop may differ. */
const sendKept = (messageId: string, { fileId, message, madeAt }: Unanswered) =>
  send({ ...message, messageId, ageMs: Date.now() - madeAt }, fileId);

/** To be called when there is a new connection. */
export function sendLostMessages(): void {
  for (const [messageId, each] of unanswered) sendKept(messageId, each);
}

export function noteAnswer(messageId = ''): void {
  if (unanswered.has(messageId)) keep(messageId);
  for (const check of listeners) check();
}

/** Forgets the unanswered messages of a photo, or only those of one action. */
export function forgetUnanswered(fileId: RemoteFileId, action?: string): void {
  for (const [messageId, each] of unanswered)
    if (each.fileId === fileId && (!action || each.message.action === action)) noteAnswer(messageId);
}

export function followUnanswered(fileId: RemoteFileId, newFileId: RemoteFileId): void {
  for (const [messageId, each] of unanswered)
    if (each.fileId === fileId) keep(messageId, { ...each, fileId: newFileId });
}

/**
 * Resolves when the desktop has all changes that were made in these photos, and fails when it doesn't answer. It is
 * enough to wait for commits: one follows the last change of each photo, and the desktop handles messages in order. An
 * auto tone may be answered later than the commit that follows it.
 */
export async function untilCommitted(fileIds: readonly RemoteFileId[]): Promise<void> {
  const isOpen = ({ fileId, message }: Unanswered) =>
    message.type === 'commit-params' && fileIds.includes(fileId);
  const isCommitted = () => ![...unanswered.values()].some(isOpen);
  let check = () => {};
  const committed = new Promise<boolean>((resolve) => {
    check = () => void (isCommitted() && resolve(true));
  });
  check();
  listeners.add(check);
  const hasCome = await Promise.race([committed, delay(ANSWER_MS)]);
  listeners.delete(check);
  if (!hasCome) throw new Error(DISCONNECTED);
}
