import { networkInterfaces } from 'node:os';
import { expect, it, vi } from 'vitest';
import { getLocalIpAddress } from './ownAddress.ts';

const VIRTUAL = vi.hoisted(() => '172.29.0.1');
vi.mock('node:os', async (original) => {
  const os = await original<typeof import('node:os')>();
  const virtual = { address: VIRTUAL, family: 'IPv4', internal: false };
  return { ...os, networkInterfaces: () => ({ 'vEthernet (WSL)': [virtual], ...os.networkInterfaces() }) };
});

const ownAddresses = Object.values(networkInterfaces())
  .flatMap((card) => card ?? [])
  .filter(({ family, internal, address }) => family === 'IPv4' && !internal && address !== VIRTUAL)
  .map(({ address }) => address);

it.skipIf(ownAddresses.length === 0)('gives phones no address of a virtual card', async () => {
  expect(ownAddresses).toContain(await getLocalIpAddress());
});
