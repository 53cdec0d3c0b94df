/*
 * Checks which address is chosen from made-up network cards, so the outcome doesn't depend on the
 * machine that runs the tests.
 */
import { expect, it } from 'vitest';
import { addressForPhones } from './ownAddress.ts';

const card = (address: string, mac: string, netmask = '255.255.255.0') =>
  ({ family: 'IPv4', address, mac, netmask, internal: false, cidr: null }) as const;
const wifi = card('192.168.1.20', '3c:22:fb:00:00:01');
const cable = card('192.168.1.21', '3c:22:fb:00:00:02');
const virtualMachines = card('172.29.0.1', '00:15:5d:00:00:01');
/**
 * An all-zero hardware address excludes this card from the choice. It is given only where no other
 * card remains.
 */
const tunnel = card('10.8.0.2', '00:00:00:00:00:00');

// Each row holds its name, the cards, the address that leads outside, and the expected one. A card
// with a virtual prefix loses to a real one even if it leads outside.
it.each([
  ['beside virtual machines', [virtualMachines, wifi], wifi.address, wifi.address],
  ['with two cards', [wifi, cable], cable.address, cable.address],
  ['with a VPN that takes all traffic', [virtualMachines, tunnel, wifi], tunnel.address, wifi.address],
  [
    'with a VPN whose card looks like a real one',
    [card('10.8.0.2', '00:ff:12:00:00:01'), wifi],
    '10.8.0.2',
    wifi.address,
  ],
  ['without a way outside', [virtualMachines, wifi], undefined, wifi.address],
  ['inside a virtual machine', [virtualMachines], virtualMachines.address, virtualMachines.address],
  ['with a VPN alone', [tunnel], tunnel.address, tunnel.address],
  ['without a network', [], undefined, '127.0.0.1'],
])('gives phones the address that they can reach %s', (_case, cards, towardsOutside, address) => {
  expect(addressForPhones(cards, towardsOutside)).toBe(address);
});
