// Lets the application refuse a request to one of its schemes, knowing which page has made it.
import type { CallbackResponse, OnBeforeRequestListenerDetails, WebRequestFilter } from 'electron';

type Listener = (
  details: Pick<OnBeforeRequestListenerDetails, 'url' | 'method' | 'webContentsId'>,
  decide: (response: Pick<CallbackResponse, 'cancel'>) => void,
) => void;

/** As in Electron, there is only one: a second replaces the first. */
let guard: { filter: WebRequestFilter; listener: Listener } | undefined;

export const session = {
  defaultSession: {
    /** The system's proxy is not looked up. */
    resolveProxy: async (_address: string) => 'DIRECT',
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
