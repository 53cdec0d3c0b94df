import { parseRecordJson } from '../../common/base/json.ts';
import type { RemoteActions, RemoteAnswers } from '../../common/remote/routes.ts';
import { createState, update } from '../page/state.ts';
import { DISCONNECTED } from '../page/status.ts';

/** On a silent network a request would wait for minutes. */
const STATUS_LIMIT_MS = 5000;

/** While `message` is not null, the login gate covers the page. */
export const authGate = createState<{ message: string | null }>({ message: null });

export const showAuthGate = (message: string) => update(authGate, { message });
export const hideAuthGate = () => update(authGate, { message: null });

/** Each browser has its own technical words for a lost connection. */
const asDisconnected = (signal?: AbortSignal | null) => (error: unknown) => {
  throw signal?.aborted ? error : new Error(DISCONNECTED);
};

async function authFetch(address: string, options: RequestInit = {}): Promise<Response> {
  const response = await fetch(address, { cache: 'no-store', ...options }).catch(
    asDisconnected(options.signal),
  );
  if (response.status === 401 && authGate.message === null) showAuthGate('Authentication required.');
  return response;
}

interface Question {
  /** What the user reads when the desktop refuses. */
  failure: string;
  fileId?: string;
  /** Empty values are left out. */
  query?: Record<string, string>;
  signal?: AbortSignal;
}

export async function get(
  path: string,
  { failure, fileId = '', query = {}, signal }: Question,
): Promise<Response> {
  const search = String(new URLSearchParams(Object.entries(query).filter(([, value]) => value)));
  const response = await authFetch(`${path}${encodeURIComponent(fileId)}${search && `?${search}`}`, {
    signal,
  });
  if (!response.ok) throw new Error(failure);
  return response;
}

export async function getJson<Path extends keyof RemoteAnswers>(
  path: Path,
  question: Question,
): Promise<RemoteAnswers[Path]> {
  const response = await get(path, question);
  return JSON.parse(await response.text().catch(asDisconnected(question.signal)));
}

/** A refusal is thrown with the desktop's reason, else with `failure`. */
export async function postRemoteJson<Path extends keyof RemoteActions>(
  path: Path,
  body: RemoteActions[Path]['body'],
  failure: string,
): Promise<RemoteActions[Path]['answer']> {
  const headers = { 'content-type': 'application/json' };
  const response = await authFetch(path, { method: 'POST', headers, body: JSON.stringify(body) });
  if (response.ok) return response.json();
  const reason = parseRecordJson(await response.text())?.error;
  throw new Error(typeof reason === 'string' && reason ? reason : failure);
}

/** Shows or hides the gate, and answers whether the page may go on. */
export async function checkAuthStatus(): Promise<boolean> {
  const response = await authFetch('/api/auth/status', { signal: AbortSignal.timeout(STATUS_LIMIT_MS) });
  const answer = parseRecordJson(await response.text());
  const isAdmitted = !answer?.required || answer.authenticated === true;
  if (isAdmitted) hideAuthGate();
  else showAuthGate(authGate.message ?? '');
  return isAdmitted;
}

/** For requests of which only the newest counts: each new signal aborts the one before. */
export function createNewestRequest() {
  let controller: AbortController | undefined;
  return {
    begin(): AbortSignal {
      controller?.abort();
      controller = new AbortController();
      return controller.signal;
    },
    abort: () => controller?.abort(),
  };
}
