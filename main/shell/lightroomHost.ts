/*
 * Supplies the Lightroom code with the services it needs from Electron, and passes it the sign-in
 * addresses that the system delivers. The addresses arrive through one of two events, and both end
 * in handleOAuthUrl.
 */
import { app, session, shell } from 'electron';
import { delay } from 'es-toolkit';
import {
  ADOBE_OAUTH_URL_PREFIX,
  handleOAuthUrl,
  LEGACY_CUSTOM_PROTOCOL,
  LIGHTROOM_SERVICE,
  type LightroomHost,
} from '../lightroom/index.ts';
import { protectedSecret } from './protectedStorage.ts';

/** A developer's server that stands in for both services. */
const standIn = app.isPackaged ? undefined : process.env.KIVOMA_LIGHTROOM_SERVICE;

export const lightroomHost: LightroomHost = {
  ...(standIn ? { identityBase: standIn, apiBase: standIn } : LIGHTROOM_SERVICE),
  tokenRecord: protectedSecret('lightroomToken'),
  claimScheme,
  resolveProxy: (address) => session.defaultSession.resolveProxy(address),
  openInBrowser: (address) => shell.openExternal(address),
  now: Date.now,
  wait: delay,
};

export const registerOAuthProtocol = () => claimScheme(LEGACY_CUSTOM_PROTOCOL);

/** macOS hands the address to the running application. Windows and Linux launch a second one with it. */
export function listenForSignInAddresses(): void {
  app.on('open-url', (event, address) => {
    event.preventDefault();
    handleOAuthUrl(address);
  });
  app.on('second-instance', (_event, args) => {
    // The arguments also hold the program's path and perhaps switches, so the address is found by
    // its prefix. A second launch without one does nothing here.
    const address = args.find((argument) => argument.startsWith(ADOBE_OAUTH_URL_PREFIX));
    if (address) handleOAuthUrl(address);
  });
}

function claimScheme(scheme: string): boolean {
  // Registers only when the scheme is not ours yet; true means that it is ours either way.
  return app.isDefaultProtocolClient(scheme) || app.setAsDefaultProtocolClient(scheme);
}
