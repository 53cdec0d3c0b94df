/*
 * Brings three kinds of a session's events into one form: a level, a text and the place in the
 * source that it came from. The listeners are in place before the two domains are enabled, because
 * the browser may then report at once what it has collected earlier.
 */
import type { WebContentsConsoleMessageEventParams } from 'electron';
import type { Protocol, Session } from './devtools.ts';

type ConsoleMessage = Omit<WebContentsConsoleMessageEventParams, 'frame'>;

/** Everything that a page's console would show: what the page says, its uncaught errors, the browser's complaints. */
export function followConsole({ send, on }: Session, onMessage: (message: ConsoleMessage) => void): void {
  on('Runtime.consoleAPICalled', ({ type, args, stackTrace }) => {
    const { url = '', lineNumber = 0 } = stackTrace?.callFrames[0] ?? {};
    onMessage({ level: levelOf(type), message: args.map(textOf).join(' '), sourceId: url, lineNumber });
  });
  on('Runtime.exceptionThrown', ({ exceptionDetails: { text, exception, url = '', lineNumber } }) =>
    onMessage({
      level: 'error',
      message: `${text} ${exception?.description ?? ''}`,
      sourceId: url,
      lineNumber,
    }),
  );
  on('Log.entryAdded', ({ entry: { level, text, url = '', lineNumber = 0 } }) =>
    onMessage({ level: levelOf(level), message: text, sourceId: url, lineNumber }),
  );
  // A command is rejected when the browser has gone, and nobody waits for these two.
  for (const command of ['Runtime.enable', 'Log.enable'] as const) send(command).catch(() => {});
}

function levelOf(kind: string): ConsoleMessage['level'] {
  if (kind === 'error' || kind === 'assert') return 'error';
  if (kind === 'warning') return 'warning';
  return kind === 'debug' || kind === 'verbose' ? 'debug' : 'info';
}

/**
 * Strings appear bare and objects by their description; `null` has neither and becomes "null"
 * through JSON.
 */
const textOf = ({ value, description }: Protocol.Runtime.RemoteObject) =>
  typeof value === 'string' ? value : (description ?? JSON.stringify(value) ?? 'undefined');
