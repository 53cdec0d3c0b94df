import type { PhoneMessage } from '../../common/remote/messages.ts';
import { screen } from '../page/screen.ts';
import { createState, update } from '../page/state.ts';

export const connection = createState<{ socket: WebSocket | null; isOpen: boolean; latestSeq: number }>({
  socket: null,
  isOpen: false,
  latestSeq: 0,
});

type Unaddressed<Message> = Message extends unknown ? Omit<Message, 'fileId' | 'seq'> : never;

/** Sends a message about a photo, and answers whether it could. It may still be lost with the connection. */
export function send(message: Unaddressed<PhoneMessage>, fileId = screen.file?.id): boolean {
  const { socket } = connection;
  if (!fileId || !socket || socket.readyState !== WebSocket.OPEN) return false;
  update(connection, { latestSeq: connection.latestSeq + 1 });
  socket.send(JSON.stringify({ ...message, fileId, seq: connection.latestSeq }));
  return true;
}
