import { beforeEach, expect, it } from 'vitest';
import { library } from '../connection.ts';
import { openLibrary } from '../open.ts';
import { withTemporaryUserData } from '../testing/temporaryLibrary.ts';
import {
  getAllMediaAutoStackOverrides,
  setMediaAutoStackIgnored,
  setMediaAutoStackTop,
} from './autoStackOverrides.ts';
import { deleteMediaStack, getAllMediaStacks, setMediaStackTop, upsertMediaStack } from './mediaStacks.ts';

withTemporaryUserData();
beforeEach(openLibrary);

const save = (stackId: string, filePaths: string[], topFilePath = '', createdAt = 1) =>
  upsertMediaStack({ stackId, filePaths, topFilePath, createdAt, updatedAt: createdAt });

const membersStored = () => library().prepare('SELECT count(*) FROM media_stack_items').pluck().get();

it('takes files out of the stacks that they were in', () => {
  save('S1', ['a', 'b']);
  save('S3', ['d', 'e', 'f'], 'e');
  save('S2', ['b', 'c', 'e']);
  expect(getAllMediaStacks()).toMatchObject([
    { stackId: 'S3', filePaths: ['d', 'f'], topFilePath: 'd' },
    { stackId: 'S2', filePaths: ['b', 'c', 'e'] },
  ]);

  deleteMediaStack('S3');
  expect(membersStored()).toBe(3);
});

it('keeps each member once, one of them on top, and the time when the stack was made', () => {
  save('S', ['b', 'a', 'b', ''], 'c');
  const stack = { stackId: 'S', filePaths: ['b', 'a'], topFilePath: 'b', createdAt: 1, updatedAt: 1 };
  expect(getAllMediaStacks()).toEqual([stack]);

  save('S', ['a', 'b'], 'b', 2);
  save('S', ['a', 'a']);
  expect(getAllMediaStacks()).toEqual([{ ...stack, filePaths: ['a', 'b'], updatedAt: 2 }]);

  setMediaStackTop('S', 'elsewhere');
  expect(getAllMediaStacks()).toMatchObject([{ topFilePath: 'a' }]);
});

it('changes the top of an automatic stack and its dissolution apart from each other', () => {
  setMediaAutoStackIgnored('first', true);
  setMediaAutoStackTop('first', 'a');
  setMediaAutoStackTop('second', 'b');
  setMediaAutoStackIgnored('second', true);
  setMediaAutoStackIgnored('second', false);
  expect(getAllMediaAutoStackOverrides()).toMatchObject([
    { autoStackKey: 'first', topFilePath: 'a', ignored: true },
    { autoStackKey: 'second', topFilePath: 'b', ignored: false },
  ]);
});
