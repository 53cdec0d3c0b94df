// The WebSocket endpoint, which shares the server's port.
import { type IncomingMessage, type Server, STATUS_CODES } from 'node:http';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import { REMOTE_SOCKET_PATH } from '../../common/remote/routes.ts';
import { isCostlyToRead, refusalOf, visitorOf } from './access/admission.ts';
import { handleSocketMessage, phoneHasLeft } from './editing/socketMessages.ts';
import { tellOfOpenQuestion } from './export.ts';
import { createPace } from './http/limits.ts';
import { tellOfOrganizing } from './organize.ts';
import { connectedPhones, Phone } from './phones.ts';
import { getRemoteWebStatus } from './status.ts';

/** Far more than the sliders and the crop. Text that is made for it takes half a second to parse at 1 MB. */
const MAX_MESSAGE_BYTES = 2 ** 16;

export function attachUpgradeHandler(server: Server, appName: string): void {
  const endpoint = new WebSocketServer({
    noServer: true,
    clientTracking: false,
    maxPayload: MAX_MESSAGE_BYTES,
    // One message in each turn of the event loop, however many arrive together.
    allowSynchronousEvents: false,
  });
  server.on('upgrade', (request, connection, head) => {
    const visitor = visitorOf(request);
    const refusal = isCostlyToRead(request) ? 400 : isForSocket(request) ? refusalOf(visitor) : 404;
    if (refusal) refuse(connection, refusal);
    else
      endpoint.handleUpgrade(request, connection, head, (socket) =>
        welcome(new Phone(socket, visitor, phoneIdIn(request) || visitor.address), socket, appName),
      );
  });
}

/** For when the rules have changed. A page that is dropped connects again, and then asks for the password. */
export function dropPhonesNoLongerAdmitted(): void {
  for (const phone of connectedPhones()) if (refusalOf(phone.visitor)) phone.disconnect();
}

const isForSocket = ({ url = '' }: IncomingMessage) => url.split('?', 1)[0] === REMOTE_SOCKET_PATH;

const phoneIdIn = ({ url = '' }: IncomingMessage) => /\?phone=([\w.-]{1,30})$/.exec(url)?.[1] ?? '';

function refuse(connection: Duplex, status: number): void {
  connection.on('error', () => connection.destroy());
  connection.end(`HTTP/1.1 ${status} ${STATUS_CODES[status]}\r\n\r\n`, () => connection.destroy());
}

/** Several times more than a moving finger sends. Each message may reach every window and every other phone. */
const paceMessages = createPace({ atOnce: 200, perSecond: 100 });

/** For each phone, settles when all messages that have come from it so far are handled. */
const lastSteps = new WeakMap<Phone, Promise<void>>();

/** Resolves when what they had sent has been handled, so that a slider that was just released is stored. */
export async function disconnectAllPhones(): Promise<void> {
  const phones = [...connectedPhones()];
  await Promise.all(phones.map((phone) => phone.endInOrder()));
  await Promise.all(phones.map((phone) => lastSteps.get(phone)));
}

function welcome(phone: Phone, socket: WebSocket, appName: string): void {
  let waiting = 0;
  // Nothing more is read while messages wait, so a phone can send no faster than they are handled.
  const enqueue = (step: () => Promise<void> | void) => {
    if (++waiting > 1) socket.pause();
    const handled = (lastSteps.get(phone) ?? Promise.resolve())
      .then(step)
      .catch((error) => console.error('[remote-web] message failed:', error))
      .finally(() => void (--waiting === 0 && setImmediate(() => socket.resume())));
    lastSteps.set(phone, handled);
  };

  enqueue(async () => {
    phone.send({ type: 'hello', app: appName, status: await getRemoteWebStatus() });
    tellOfOrganizing(phone);
    tellOfOpenQuestion(phone);
  });
  socket.on('message', (data) =>
    enqueue(async () => {
      await paceMessages(phone.visitor.address);
      await handleSocketMessage(phone, data.toString());
    }),
  );
  socket.once('close', () => enqueue(() => phoneHasLeft(phone)));
}
