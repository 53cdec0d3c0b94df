// Signing in through the system's browser: an authorization code grant with PKCE (RFC 7636). The address that comes
// back holds the code, so it is never logged.
import { hash, randomBytes } from 'node:crypto';
import { unescape as percentDecode } from 'node:querystring';
import { getCurrentTroubleMessages } from '../i18n/index.ts';
import type { LightroomHost } from './host.ts';
import { getApiKey, requireApiKey } from './settings.ts';
import { signInSchemeOf } from './signInScheme.ts';
import { exchangeCodeForToken, forgetTokens } from './tokens.ts';

const OAUTH_SCOPES = 'openid,AdobeID,lr_partner_apis,lr_partner_rendition_apis,offline_access';
const SIGN_IN_TIMEOUT_MS = 300_000;

/** The sign-in that waits for its callback. */
let pending: (PromiseWithResolvers<URL> & { state: string }) | undefined;

/** Resolves when the tokens are stored. */
export async function startOAuth(host: LightroomHost): Promise<void> {
  const apiKey = requireApiKey();
  const scheme = signInSchemeOf(apiKey);
  // Otherwise the user would sign in, and then wait for a callback that can't arrive.
  if (!host.claimScheme(scheme)) throw new Error(getCurrentTroubleMessages().signInCannotReturn);
  const verifier = randomBytes(32).toString('base64url');
  const state = randomBytes(16).toString('base64url');
  const query = new URLSearchParams({
    client_id: apiKey,
    redirect_uri: `${scheme}://adobeid/${apiKey}`,
    scope: OAUTH_SCOPES,
    response_type: 'code',
    code_challenge: hash('sha256', verifier, 'base64url'),
    code_challenge_method: 'S256',
    state,
  });
  const callback = await visitInBrowser(host, `${host.identityBase}/ims/authorize/v2?${query}`, state);
  await exchangeCodeForToken(host, getApiKey(), codeOf(callback), verifier);
}

/** Answers the address to which the service sends the user back. */
async function visitInBrowser(host: LightroomHost, address: string, state: string): Promise<URL> {
  pending?.reject(new Error('OAuth sign-in was started again'));
  const visit = { ...Promise.withResolvers<URL>(), state };
  pending = visit;
  const timer = setTimeout(() => visit.reject(new Error('OAuth timeout')), SIGN_IN_TIMEOUT_MS);
  try {
    host.openInBrowser(address).catch(visit.reject);
    return await visit.promise;
  } finally {
    clearTimeout(timer);
    if (pending === visit) pending = undefined;
  }
}

function codeOf({ pathname, searchParams }: URL): string {
  const clientId = percentDecode(pathname.replace(/^\//, ''));
  if (clientId && clientId !== getApiKey())
    throw new Error('OAuth callback client_id does not match configured API Key');
  const [error, description] = [searchParams.get('error'), searchParams.get('error_description')];
  if (error) throw new Error(description ? `${error}: ${description}` : error);
  const code = searchParams.get('code');
  if (!code) throw new Error('Missing authorization code in callback');
  return code;
}

/**
 * Never fails. The system may call it before the library is open, when no sign-in can be waiting. Any web page can open
 * our scheme too, so a callback without the sign-in's own state is none, and the sign-in goes on waiting.
 */
export function handleOAuthUrl(address: string): void {
  const callback = URL.parse(address);
  if (callback && pending?.state === callback.searchParams.get('state')) pending.resolve(callback);
}

export function disconnect(host: LightroomHost): Promise<void> {
  pending?.reject(new Error('OAuth sign-in was cancelled'));
  return forgetTokens(host);
}
