/*
 * Runs the real sign-in code against a local server, with a host whose browser, proxy choice,
 * clock and waits are plain in-memory replacements. What the code asks of the host is recorded in
 * `seen`, and time moves only when a test changes `clock.now`.
 */
import { secretInMemory } from '../../../common/services/testing/secretInMemory.ts';
import type { LightroomHost } from '../host.ts';
import { setApiKey, setEnabled } from '../settings.ts';
import { handleOAuthUrl, startOAuth } from '../signIn.ts';
import { standInService } from './standInService.ts';

/** A user who has entered their key, on a clock that only the test moves. The library must be open. */
export async function exampleAccount() {
  const service = await standInService();
  const seen = { schemes: [] as string[], addresses: [] as string[], waits: [] as number[] };
  const clock = { now: Date.UTC(2026, 0, 1) };
  const host: LightroomHost = {
    identityBase: service.address,
    apiBase: service.address,
    tokenRecord: secretInMemory(),
    claimScheme: (scheme) => {
      seen.schemes.push(scheme);
      return true;
    },
    resolveProxy: async () => 'DIRECT',
    openInBrowser: async (address) => void seen.addresses.push(address),
    now: () => clock.now,
    wait: async (ms) => void seen.waits.push(ms),
  };
  setEnabled(true);
  setApiKey(service.apiKey);
  return {
    service,
    seen,
    clock,
    host,
    signIn(changeCallback = (address: string) => address): Promise<void> {
      const signedIn = startOAuth(host);
      // startOAuth reaches openInBrowser before its first await, so the address is already in
      // `seen` and the sign-in already waits when this line runs.
      handleOAuthUrl(changeCallback(service.agree(seen.addresses.at(-1) ?? '')));
      return signedIn;
    },
    [Symbol.dispose]: service[Symbol.dispose],
  };
}
