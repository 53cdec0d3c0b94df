// The three kinds of method that a window finds on `vexaAPI`. A contract entry is plain data plus the one
// function that shapes what travels; the preload, the main side and every type are derived from it.

/** A window asks and awaits the answer. `Given` is what the page passes, `Sent` what the main process gets. */
export interface Request<Given extends unknown[], Sent extends unknown[], Answer> {
  readonly kind: 'request';
  readonly channel: string;
  readonly shape: (...given: Given) => Sent;
  /** Carries the answer's type only; never present. */
  readonly answers?: Answer;
}

/**
 * A request with an answer too large to be copied into the page value by value. It travels packed in bytes, maybe in
 * several answers: `receive` asks for them and unpacks them in the page, where it runs as text and must need nothing
 * from outside.
 */
export interface PackedRequest<Given extends unknown[], Sent extends unknown[], Packed, Answer>
  extends Request<Sent, Sent, Packed> {
  readonly receive: (ask: (...sent: Sent) => Promise<Packed>) => (...given: Given) => Promise<Answer>;
}

/** A window sends the main process a message and awaits no answer. */
export interface Notice<Given extends unknown[], Sent extends unknown[]> {
  readonly kind: 'notice';
  readonly channel: string;
  readonly shape: (...given: Given) => Sent;
}

/** The main process pushes a message to windows. `Pushed` is what it sends, `Received` what callbacks get. */
export interface Event<Pushed extends unknown[], Received extends unknown[]> {
  readonly kind: 'event';
  readonly channel: string;
  readonly shape: (...pushed: Pushed) => Received;
}

const asGiven = <Values extends unknown[]>(...values: Values): Values => values;
const withoutValues = (): [] => [];

export function request<Given extends unknown[], Answer>(channel: string): Request<Given, Given, Answer> {
  return { kind: 'request', channel, shape: asGiven };
}

/** A request whose arguments are completed or rearranged before they travel. */
export function shapedRequest<Given extends unknown[], Sent extends unknown[], Answer>(
  channel: string,
  shape: (...given: Given) => Sent,
): Request<Given, Sent, Answer> {
  return { kind: 'request', channel, shape };
}

export function packedRequest<Given extends unknown[], Sent extends unknown[], Packed, Answer>(
  channel: string,
  receive: PackedRequest<Given, Sent, Packed, Answer>['receive'],
): PackedRequest<Given, Sent, Packed, Answer> {
  return { kind: 'request', channel, shape: asGiven, receive };
}

export function notice<Given extends unknown[]>(channel: string): Notice<Given, Given> {
  return { kind: 'notice', channel, shape: asGiven };
}

/** A notice whose arguments are completed or rearranged before they travel. */
export function shapedNotice<Given extends unknown[], Sent extends unknown[]>(
  channel: string,
  shape: (...given: Given) => Sent,
): Notice<Given, Sent> {
  return { kind: 'notice', channel, shape };
}

export function event<Payload>(channel: string): Event<[payload: Payload], [payload: Payload]> {
  return { kind: 'event', channel, shape: asGiven };
}

/** An event that carries nothing: callbacks run without a value, whatever was pushed. */
export function signal(channel: string): Event<[nothing?: null], []> {
  return { kind: 'event', channel, shape: withoutValues };
}

/** An event whose payload reaches callbacks in another form. */
export function shapedEvent<Pushed extends unknown[], Received extends unknown[]>(
  channel: string,
  shape: (...pushed: Pushed) => Received,
): Event<Pushed, Received> {
  return { kind: 'event', channel, shape };
}
