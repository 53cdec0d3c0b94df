// The calls of the Brimlore server. Whatever happens, they answer with a text for the user.
import { trimEnd } from 'es-toolkit';
import { messageOf } from '../../common/base/errors.ts';
import type {
  BrimloreCheckResult,
  BrimloreSendResult,
  BrimloreSettings,
  PhotoReview,
} from '../../common/services/photoReview.ts';
import { getCurrentMainMessages } from '../i18n/index.ts';
import { brimlorePayloadOf } from './brimlorePayload.ts';
import { previewOf, withoutPreview } from './sourcePicture.ts';

/**
 * Covers the whole exchange, the reading of the reply's body included.
 */
const BRIMLORE_TIMEOUT_MS = 30_000;
const LONGEST_SHOWN_REPLY = 200;

const texts = () => getCurrentMainMessages().photoReview;
const baseAddressOf = (url: string) => trimEnd(url, '/');

export async function checkBrimloreConnection(
  url: string,
  timeoutMs = BRIMLORE_TIMEOUT_MS,
): Promise<BrimloreCheckResult> {
  const base = baseAddressOf(url);
  if (!base) return { ok: false, message: texts().brimloreUrlMissing };
  try {
    const reply = await fetch(`${base}/api/health`, { signal: AbortSignal.timeout(timeoutMs) });
    // Only the status matters here. Cancelling the unread body lets go of the connection.
    await reply.body?.cancel();
    // Caught just below, so that a status such as 503 is reported as "HTTP 503" in the same text
    // as a network error.
    if (!reply.ok) throw new Error(`HTTP ${reply.status}`);
    return { ok: true, message: texts().connected };
  } catch (error) {
    // By itself, a network error says no more than "fetch failed".
    const cause = error instanceof Error && error.cause ? messageOf(error.cause) : '';
    return { ok: false, message: texts().connectionFailed({ detail: cause || messageOf(error) }) };
  }
}

export async function sendToBrimlore(
  review: PhotoReview | null,
  { enabled, url, token }: BrimloreSettings,
  timeoutMs = BRIMLORE_TIMEOUT_MS,
): Promise<BrimloreSendResult> {
  const base = baseAddressOf(url);
  if (!review) return { status: 'server_error', message: texts().critiqueNotFound };
  if (!enabled) return { status: 'server_error', message: texts().integrationDisabled };
  // A blank token must not get past this line: `withoutToken` would then replace the empty string,
  // which puts "***" between all characters of a text.
  if (!base || !token.trim()) return { status: 'auth_error', message: texts().credentialsMissing };
  const preview = await previewOf(review.filePath).catch((error) => withoutPreview(null, error));
  if (!preview) return { status: 'server_error', message: texts().previewLoadFailed };

  try {
    const reply = await fetch(`${base}/api/kivoma/critique`, {
      method: 'POST',
      headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
      body: JSON.stringify(brimlorePayloadOf(review, preview)),
      signal: AbortSignal.timeout(timeoutMs),
    });
    // If the body breaks off or the time runs out while it is read, the status alone still decides
    // the result.
    const said = await reply.text().catch(() => '');
    // `httpStatus` is there only if the server replied; the other results go without it.
    return { ...resultOf(reply, withoutToken(said, token)), httpStatus: reply.status };
  } catch (error) {
    const detail = withoutToken(messageOf(error), token);
    // A timeout has none of these words in its message, so it ends as "server_error" with the
    // detail shown.
    return /ECONNREFUSED|fetch failed|Failed to fetch|connect/i.test(detail)
      ? { status: 'connection_error', message: texts().brimloreNotRunning }
      : { status: 'server_error', message: texts().sendError({ detail }) };
  }
}

/** Servers quote what they were sent, and so does the complaint about a token that fits into no header. */
const withoutToken = (text: string, token: string) => text.replaceAll(token.trim(), '***');

/**
 * Expects `said` with the token already removed, as it goes to both the log and the user. Removing
 * it after the cut could leave half a token at the end.
 */
function resultOf({ ok, status }: Response, said: string): BrimloreSendResult {
  if (ok) return { status: 'sent', message: texts().sent };
  if (status === 401) return { status: 'auth_error', message: texts().invalidToken };
  if (status === 409) return { status: 'duplicate', message: texts().alreadyRegistered };
  const shown = said.length > LONGEST_SHOWN_REPLY ? `${said.slice(0, LONGEST_SHOWN_REPLY)}…` : said;
  console.warn('[photo-review] brimlore error', status, shown);
  const message = shown ? `Brimlore error ${status}: ${shown}` : texts().brimloreServerError({ status });
  return { status: 'server_error', message };
}
