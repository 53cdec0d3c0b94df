import { expect, it } from 'vitest';
import { markingCommands } from '../commands/index.ts';
import { findKeyConflicts } from '../commands/testing/findKeyConflicts.ts';
import { mainWindowCommands } from './mainWindowCommands.ts';

it.each(mainWindowCommands)('no two commands claim one key in the scope $scope', ({ commands }) => {
  expect(findKeyConflicts(commands)).toEqual([]);
});

it('would notice a key that is taken', () => {
  const quit = { id: 'quit', keys: ['Q'], run() {} };
  expect(findKeyConflicts([...markingCommands, quit])).toEqual(['Q: labelRed, quit']);
});
