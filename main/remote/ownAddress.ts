// The names under which phones reach this machine.
import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { hostname, networkInterfaces } from 'node:os';
import { runHelper } from '../programs/index.ts';

/**
 * An address outside the local network, reserved for examples. Nothing is sent there: the system only tells through
 * which network it would go.
 */
const OUTSIDE = '192.0.2.1';

/** This machine's address in the network that leads outside. Without such a network, that of the first network card. */
export async function getLocalIpAddress(): Promise<string> {
  // The cards of virtual machines are listed too, often first, and no phone gets through to them.
  const socket = createSocket('udp4');
  try {
    socket.connect(9, OUTSIDE);
    await once(socket, 'connect');
    return socket.address().address;
  } catch {
    return firstAddress();
  } finally {
    socket.close();
  }
}

function firstAddress(): string {
  const addresses = Object.values(networkInterfaces()).flatMap((each) => each ?? []);
  return addresses.find(({ family, internal }) => family === 'IPv4' && !internal)?.address ?? '127.0.0.1';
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
