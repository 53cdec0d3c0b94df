// The names under which phones reach this machine.
import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { hostname, type NetworkInterfaceInfo, networkInterfaces } from 'node:os';
import { sortBy } from 'es-toolkit';
import { runHelper } from '../programs/index.ts';

/**
 * An address outside the local network, reserved for examples. Nothing is sent there: the system only tells through
 * which network it would go.
 */
const OUTSIDE = '192.0.2.1';

/** How the hardware addresses begin that VPNs and virtual machines give their cards. */
const VIRTUAL_CARD = /^(00:ff|00:15:5d|00:50:56|0a:00:27|02:42)/;

/** This machine's address in the network that it shares with phones. */
export async function getLocalIpAddress(): Promise<string> {
  const cards = Object.values(networkInterfaces()).flatMap((each) => each ?? []);
  return addressForPhones(cards, await addressTowardsOutside());
}

/**
 * Most often it is the address in the network that leads outside. A VPN may lead there too, and no phone gets through to
 * its card, nor to those of virtual machines.
 */
export function addressForPhones(
  cards: readonly NetworkInterfaceInfo[],
  towardsOutside: string | undefined,
): string {
  const inNetwork = cards.filter(
    ({ family, internal, mac, netmask }) =>
      family === 'IPv4' && !internal && mac !== '00:00:00:00:00:00' && netmask !== '255.255.255.255',
  );
  const [best] = sortBy(inNetwork, [
    ({ mac }) => VIRTUAL_CARD.test(mac),
    ({ address }) => address !== towardsOutside,
  ]);
  return best?.address ?? towardsOutside ?? '127.0.0.1';
}

async function addressTowardsOutside(): Promise<string | undefined> {
  const socket = createSocket('udp4');
  try {
    socket.connect(9, OUTSIDE);
    await once(socket, 'connect');
    return socket.address().address;
  } catch {
    return undefined;
  } finally {
    socket.close();
  }
}

/** Empty for a machine without a name. */
export async function getLocalHostName(): Promise<string> {
  const name = (await readBonjourName()) || hostname().split('.')[0]?.trim();
  return name ? `${name}.local` : '';
}

/** A Mac announces itself under a name that may differ from its host name. */
async function readBonjourName(): Promise<string> {
  if (process.platform !== 'darwin') return '';
  const run = await runHelper('/usr/sbin/scutil', ['--get', 'LocalHostName'], { timeoutMs: 2000 });
  return run.ok ? run.output.toString().trim() : '';
}
