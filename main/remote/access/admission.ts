// Who is let in. Requests and socket connections are judged by the same rules, afresh each time.
import type { IncomingMessage } from 'node:http';
import { isIP } from 'node:net';
import type { RemoteLoginStatus } from '../../../common/remote/routes.ts';
import { isLiveSession, readRemoteAuthSettings } from './authSettings.ts';

export const REMOTE_AUTH_COOKIE_NAME = 'kivoma_remote_session';
/** Other programs on this host set cookies too, which are left unread. */
const SESSION_COOKIE = new RegExp(`(?:^|[; ])${REMOTE_AUTH_COOKIE_NAME}=([0-9a-f]+)`);

/** Who sends a request. Only the address is certain: all else is what the client claims. */
export interface Visitor {
  address: string;
  host: string;
  origin: string | undefined;
  token: string | undefined;
}

export function visitorOf({ socket, headers }: IncomingMessage): Visitor {
  return {
    address: socket.remoteAddress ?? '',
    host: headers.host ?? '127.0.0.1',
    origin: headers.origin,
    token: SESSION_COOKIE.exec(headers.cookie ?? '')?.[1],
  };
}

/** Longer than any name of this machine, and than the addresses of all requests but those with a filter. */
const ORDINARY_LENGTH = 300;

/**
 * Whether a request would hold up the whole desktop while it is read. Anybody on the network can send one. A long name
 * of a host takes a time that grows with the square of its length, and a long address that can't be decoded takes one for
 * each of its signs. A body without a length can come in pieces of one byte; browsers always tell the length.
 */
export function isCostlyToRead({ url = '', headers }: IncomingMessage): boolean {
  const isLong = (text = '') => text.length > ORDINARY_LENGTH;
  const isLongName = isLong(headers.host) || isLong(headers.origin);
  const isOddAddress = isLong(url) && !(url[0] === '/' && isDecodable(url));
  return isLongName || isOddAddress || headers['transfer-encoding'] !== undefined;
}

function isDecodable(text: string): boolean {
  try {
    return decodeURIComponent(text) !== '';
  } catch {
    return false;
  }
}

/** The status with which a visitor is kept from the library; null for one who may pass. */
export function refusalOf(visitor: Visitor): 401 | 403 | null {
  if (isForbidden(visitor)) return 403;
  return loginStatusOf(visitor).authenticated ? null : 401;
}

/**
 * Any web page that is open somewhere on the network can send requests here, and can have its own domain point at
 * this machine. So other pages are refused, and under a domain nobody gets in without a password.
 */
export function isForbidden({ host, origin }: Visitor): boolean {
  const own = URL.parse(`http://${host}`);
  if (!own || (origin !== undefined && URL.parse(origin)?.host !== own.host)) return true;
  const { isReadable, effective } = readRemoteAuthSettings();
  return !isReadable || (!effective && !isLocalName(host));
}

export function loginStatusOf({ address, host, token }: Visitor): RemoteLoginStatus {
  const { mode, effective } = readRemoteAuthSettings();
  const outside = !isPrivateLanAddress(address);
  const required = effective && (mode === 'always' || outside || !isLocalName(host));
  const authenticated = !required || isLiveSession(token);
  return { ok: true, mode, configured: effective, required, outside, authenticated };
}

/** A name that nobody on the internet can own. */
function isLocalName(host: string): boolean {
  const name = URL.parse(`http://${host}`)?.hostname;
  return name !== undefined && (isIP(name) !== 0 || !name.includes('.') || /\.local\.?$/.test(name));
}

const PRIVATE_ADDRESS =
  /^(::1$|localhost$|127\.|10\.|192\.168\.|169\.254\.|172\.(1[6-9]|2\d|3[01])\.\d+\.\d+$|fe80:|f[cd])/i;

export const isPrivateLanAddress = (address: string) =>
  PRIVATE_ADDRESS.test(address.replace(/^::ffff:/i, ''));
