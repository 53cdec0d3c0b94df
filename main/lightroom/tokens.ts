// The tokens of the signed-in user. They never leave the main process.
import { parseJson } from '../../common/base/json.ts';
import { defineRecord, type Infer, numberField, required, stringField } from '../../common/base/record.ts';
import { SingleFlight } from '../../common/base/singleFlight.ts';
import { fetchWithRetry } from './fetchWithRetry.ts';
import type { LightroomHost } from './host.ts';
import { getApiKey } from './settings.ts';

const REFRESH_MARGIN_MS = 60_000;
const NOT_CONNECTED = 'Not connected to Lightroom';

const tokenRecord = defineRecord({
  accessToken: required(stringField()),
  /** Empty when the service gave none. */
  refreshToken: stringField(),
  expiresAt: numberField(),
});
type LightroomTokenRecord = Infer<typeof tokenRecord>;

const tokenReply = defineRecord({
  access_token: required(stringField()),
  refresh_token: stringField(),
  /** In seconds. */
  expires_in: numberField(),
});

/** Tokens that were asked for before a disconnect must not connect again. */
let disconnects = 0;
const lookUps = new SingleFlight<string>();

const getTokenData = async (host: LightroomHost): Promise<LightroomTokenRecord | undefined> =>
  tokenRecord.parse(parseJson(await host.tokenRecord.read()));

/**
 * Looks at the stored record and does not ask the service. An expired access token still counts as
 * connected while there is a refresh token to replace it.
 */
export async function isConnected(host: LightroomHost): Promise<boolean> {
  const tokens = await getTokenData(host);
  return tokens !== undefined && (tokens.expiresAt > host.now() || tokens.refreshToken !== '');
}

export function forgetTokens(host: LightroomHost): Promise<void> {
  // Raised before the write, so that a token request still under way fails in saveTokenData and
  // can't fill the emptied record again.
  disconnects++;
  return host.tokenRecord.write('');
}

/** An access token that lasts another minute at least. Callers share one refresh: a refresh token may work only once. */
export const ensureValidToken = (host: LightroomHost) =>
  lookUps.run('access token', async () => {
    // Read before the first await, so that a disconnect is noticed whether it comes during the
    // read of the record or during the request.
    const disconnectsBefore = disconnects;
    const tokens = await getTokenData(host);
    if (!tokens) throw new Error(NOT_CONNECTED);
    // A token given for 3600 seconds is reused for the first 3540. With exactly 60 seconds left it
    // is refreshed.
    if (tokens.expiresAt - host.now() > REFRESH_MARGIN_MS) return tokens.accessToken;

    const apiKey = getApiKey();
    const { refreshToken } = tokens;
    if (!apiKey || !refreshToken) throw new Error('Cannot refresh token');
    const fresh = await askForTokens(host, apiKey, {
      grant_type: 'refresh_token',
      refresh_token: refreshToken,
    });
    // A refresh may bring no new refresh token. Storing the empty one would make the next refresh
    // end in `Cannot refresh token`, so the old one is carried over. The record is written before
    // the token is handed out.
    await saveTokenData(
      host,
      { ...fresh, refreshToken: fresh.refreshToken || refreshToken },
      disconnectsBefore,
    );
    return fresh.accessToken;
  });

export async function exchangeCodeForToken(
  host: LightroomHost,
  apiKey: string,
  code: string,
  verifier: string,
): Promise<void> {
  // Covers a disconnect that comes while the code is being exchanged, when no sign-in is pending
  // any more that could be rejected.
  const disconnectsBefore = disconnects;
  const grant = { grant_type: 'authorization_code', code, code_verifier: verifier };
  await saveTokenData(host, await askForTokens(host, apiKey, grant), disconnectsBefore);
}

async function saveTokenData(host: LightroomHost, tokens: LightroomTokenRecord, disconnectsBefore: number) {
  // Compares counts, so a disconnect is noticed even if the user has signed in again since.
  // Nothing is awaited between this check and the start of the write, so no disconnect can slip in
  // between.
  if (disconnects !== disconnectsBefore) throw new Error(NOT_CONNECTED);
  await host.tokenRecord.write(JSON.stringify(tokens));
}

async function askForTokens(
  host: LightroomHost,
  apiKey: string,
  grant: Record<string, string>,
): Promise<LightroomTokenRecord> {
  const address = `${host.identityBase}/ims/token/v3?client_id=${encodeURIComponent(apiKey)}`;
  const reply = await fetchWithRetry(host, address, () => ({
    method: 'POST',
    headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
    body: new URLSearchParams(grant).toString(),
  }));
  if (!reply.ok) throw new Error(`HTTP ${reply.status}: ${reply.text}`);
  // The parser's own error would quote the reply, and with it a token.
  const given = tokenReply.parse(parseJson(reply.text));
  if (!given?.access_token) throw new Error('The identity service sent no token');
  // The service gives a lifetime and the record keeps a point in time: 3600 becomes the host's
  // present time plus 3,600,000 ms.
  return {
    accessToken: given.access_token,
    refreshToken: given.refresh_token,
    expiresAt: host.now() + given.expires_in * 1000,
  };
}
