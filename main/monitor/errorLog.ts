import { format } from 'node:util';
import { recordProcessMonitorEvent } from './processLog.ts';

/** A disk that fails brings as many errors as it holds photos. The log keeps the first of them. */
const ALIKE_PER_HOUR = 20;

/** What servers and pages quote of sign-ins. The secret comes after the first group. */
const SECRET = /(\bBearer |(?:token|secret|password|api_?key)["']?\s*[:=]\s*["']?|[?&]code=)[^\s"'&]+/gi;

let hour = 0;
const alike = new Map<string, number>();
let isRecording = false;

/** From now on `errors.log` keeps the warnings and errors of the console, which nobody sees in an installed application. */
export function keepErrors(): void {
  for (const level of ['warn', 'error'] as const) {
    const print = console[level];
    console[level] = (...said: unknown[]) => {
      print(...said);
      record(level, format(...said));
    };
  }
}

function record(level: string, text: string): void {
  // A log that can't be written warns of that.
  if (isRecording || isFlood(text)) return;
  isRecording = true;
  recordProcessMonitorEvent('errors', level, { text: text.replace(SECRET, '$1***') });
  isRecording = false;
}

/** Texts are alike up to the first path or number. */
function isFlood(text: string): boolean {
  const now = Math.floor(Date.now() / 3_600_000);
  if (now !== hour) alike.clear();
  hour = now;
  const [beginning = ''] = text.split(/[/\\\d]/, 1);
  const count = (alike.get(beginning) ?? 0) + 1;
  alike.set(beginning, count);
  return count > ALIKE_PER_HOUR;
}
