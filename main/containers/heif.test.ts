import { expect, it } from 'vitest';
import { box, bytes, uint } from '../../tests/support/madeUpFiles.ts';
import { bytesOf } from './bytes.ts';
import { readHeif } from './heif.ts';
import { findOrientation } from './orientation.ts';

/** A picture of two tiles side by side, with its own properties in front of those of the tiles. */
function heif(...turns: Buffer[]): Buffer {
  const item = (id: number, type: string) => box('infe', 2, 0, 0, 0, uint(id, 2), uint(0, 2), type, 0);
  const size = box('ispe', uint(0, 4), uint(6000, 4), uint(4000, 4));
  const coding = box('hvcC', 1, 4, Buffer.alloc(14), 0xfe, 0xfa, 0xfa, Buffer.alloc(4));
  const colour = box('colr', 'nclx', uint(9, 2), uint(18, 2), uint(9, 2), 0x80);
  const own = [1, 2, ...turns.map((_, index) => index + 4)];
  const associations = [uint(7, 2), own.length, ...own, uint(8, 2), 1, 3];
  const properties = box('ipco', size, colour, coding, ...turns);
  const location = [uint(7, 2), uint(1, 2), uint(0, 2), uint(1, 2), uint(0, 4), uint(8, 4)];
  const meta = box(
    'meta',
    uint(0, 4),
    box('pitm', uint(0, 4), uint(7, 2)),
    box('iinf', uint(0, 4), uint(3, 2), item(8, 'hvc1'), item(9, 'hvc1'), item(7, 'grid')),
    box('iref', uint(0, 4), box('dimg', uint(7, 2), uint(2, 2), uint(8, 2), uint(9, 2))),
    box('iprp', properties, box('ipma', uint(0, 4), uint(2, 4), ...associations)),
    box('iloc', 1, 0, 0, 0, 0x44, 0, uint(1, 2), ...location),
    box('idat', 0, 0, 0, 1, uint(6000, 2), uint(4000, 2)),
  );
  return bytes(box('ftyp', 'heic'), meta);
}

const toTheLeft = (quarters: number) => box('irot', quarters);
const leftAndRight = box('imir', 1);
const topAndBottom = box('imir', 0);

it('reads the coding of a picture of tiles from its first tile', () => {
  expect(readHeif(bytesOf(heif()))).toMatchObject({
    width: 6000,
    height: 4000,
    coding: { profile: 4, chroma: 2, lumaBits: 10, chromaBits: 10 },
    colour: { primaries: 9, transfer: 18, matrix: 9 },
    tiles: { columns: 2, rows: 1 },
  });
});

it.each([
  ['no turn', [], 1],
  ['left and right exchanged', [leftAndRight], 2],
  ['half a turn', [toTheLeft(2)], 3],
  ['top and bottom exchanged', [topAndBottom], 4],
  ['turned to the right, then left and right exchanged', [toTheLeft(3), leftAndRight], 5],
  ['turned to the right', [toTheLeft(3)], 6],
  ['turned to the right, then top and bottom exchanged', [toTheLeft(3), topAndBottom], 7],
  ['top and bottom exchanged, then turned to the right', [topAndBottom, toTheLeft(3)], 5],
  ['turned to the left', [toTheLeft(1)], 8],
])('gives the orientation of a picture with %s', (_, turns, orientation) => {
  expect(findOrientation(bytesOf(heif(...turns)))).toBe(orientation);
});
