import { expect, it } from 'vitest';
import { sortWorkspaces } from './displays.ts';

const display = (id: number, x = 0) => ({ id, label: '', bounds: { x, y: 0, w: 1920, h: 1080 } });
const workspace = (name: string, updatedAt: number, ...displays: ReturnType<typeof display>[]) => ({
  id: name,
  name,
  createdAt: 0,
  updatedAt,
  data: { main: { displayId: 1, x: 0, y: 0, w: 800, h: 600 }, displays },
});

it('lists first what was saved for the displays of now, then by age', () => {
  const saved = [
    workspace('one of both', 9, display(1)),
    workspace('old', 1, display(1), display(2)),
    workspace('another one', 7, display(1), display(3)),
    workspace('new, placed otherwise', 2, display(2), display(1, 1920)),
    workspace('old too', 1, display(1), display(2)),
    workspace('one more', 8, display(1), display(2), display(3)),
  ];
  expect(sortWorkspaces(saved, [display(1), display(2, 1920)]).map(({ name }) => name)).toEqual([
    'new, placed otherwise',
    'old',
    'old too',
    'one of both',
    'one more',
    'another one',
  ]);
});
