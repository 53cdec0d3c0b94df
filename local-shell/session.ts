// Lets the application refuse what pages ask for: a request to one of its schemes, knowing which page has made it, and
// the browser's own services.
import type { CallbackResponse, OnBeforeRequestListenerDetails, Session, WebRequestFilter } from 'electron';
import type { Protocol } from './devtools.ts';

type Listener = (
  details: Pick<OnBeforeRequestListenerDetails, 'url' | 'method' | 'webContentsId'>,
  decide: (response: Pick<CallbackResponse, 'cancel'>) => void,
) => void;

/** As in Electron, there is only one: a second replaces the first. */
let guard: { filter: WebRequestFilter; listener: Listener } | undefined;

type PermissionCheck = NonNullable<Parameters<Session['setPermissionCheckHandler']>[0]>;
type Permission = Parameters<PermissionCheck>[1];

/** As in Electron, everything is granted unless the application says otherwise. */
let isGranted: PermissionCheck = () => true;

/** The browser's names for some permissions, by Electron's. */
const PERMISSIONS: [Permission, string][] = [
  ['clipboard-read', 'clipboard-read'],
  ['clipboard-sanitized-write', 'clipboard-write'],
  ['geolocation', 'geolocation'],
  ['media', 'camera'],
  ['media', 'microphone'],
  ['notifications', 'notifications'],
];

/** What the browser is told before a page is loaded. */
export const permissionsOfPages = (): Protocol.Browser.setPermissionParameters[] =>
  PERMISSIONS.map(([permission, name]) => {
    const granted = isGranted(null, permission, '', { isMainFrame: true, requestingUrl: '' });
    return { permission: { name }, setting: granted ? 'granted' : 'denied' };
  });

export const session = {
  defaultSession: {
    /** The system's proxy is not looked up. */
    resolveProxy: async (_address: string) => 'DIRECT',
    setPermissionCheckHandler(handler: PermissionCheck): void {
      isGranted = handler;
    },
    setPermissionRequestHandler(): void {
      // Whatever passes the check is granted without a request.
    },
    setSpellCheckerLanguages(): void {
      // The browser is started without the services that would fetch dictionaries.
    },
    webRequest: {
      onBeforeRequest(filter: WebRequestFilter, listener: Listener): void {
        guard = { filter, listener };
      },
    },
  },
};

/** All pages share the browser's connections, so each says in its user agent which one it is. */
export const userAgentOfPage = (browserAgent: string, id: number) => `${browserAgent} Page/${id}`;

function pageIdIn(userAgent: string | null): number | undefined {
  const [, id] = / Page\/(\d+)$/.exec(userAgent ?? '') ?? [];
  return id ? Number(id) : undefined;
}

export async function isRefused({ url, method, headers }: Request): Promise<boolean> {
  if (!guard?.filter.urls.some((pattern) => matches(url, pattern))) return false;
  const { listener } = guard;
  const webContentsId = pageIdIn(headers.get('user-agent'));
  return new Promise((resolve) =>
    listener({ url, method, webContentsId }, ({ cancel = false }) => resolve(cancel)),
  );
}

/** Of Electron's patterns, only a star at the end is known. */
const matches = (url: string, pattern: string) =>
  pattern.endsWith('*') ? url.startsWith(pattern.slice(0, -1)) : url === pattern;
