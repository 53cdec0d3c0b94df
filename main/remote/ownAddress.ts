// The names under which phones reach this machine.
import { hostname, networkInterfaces } from 'node:os';
import { runHelper } from '../programs/index.ts';

export function getLocalIpAddress(): string {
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
