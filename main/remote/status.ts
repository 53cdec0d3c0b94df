import type { RemoteWebStatus } from '../../common/remote/remoteWeb.ts';
import { REMOTE_WEB_PATH } from '../../common/remote/routes.ts';
import { getLocalHostName, getLocalIpAddress } from './ownAddress.ts';
import { connectedPhones } from './phones.ts';
import { readRemoteWebPortSettings } from './settings.ts';

let port: number | null = null;
/** Finding the name may start a program, so it is found once for each start of the server. */
let localHostName: Promise<string> | undefined;

/** Null when the server has stopped. */
export function setBoundPort(bound: number | null): void {
  port = bound;
  if (bound !== null) localHostName = undefined;
}

export async function getRemoteWebStatus(): Promise<RemoteWebStatus> {
  localHostName ??= getLocalHostName();
  const [localHost, host] = await Promise.all([localHostName, getLocalIpAddress()]);
  const urlOf = (name: string) => (port !== null && name ? `http://${name}:${port}${REMOTE_WEB_PATH}` : null);
  return {
    running: port !== null,
    port,
    portMode: readRemoteWebPortSettings().mode,
    url: urlOf(host),
    host,
    localUrl: urlOf(localHost),
    localHost,
    clientCount: connectedPhones().length,
  };
}
