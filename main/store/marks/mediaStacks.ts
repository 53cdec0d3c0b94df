import { type MediaStack, normalizeMediaStack } from '../../../common/library/mediaStack.ts';
import { statement } from '../connection.ts';
import { asList } from '../files/pathList.ts';
import { upsertSql } from '../upsert.ts';
import { storeWork } from '../userWork.ts';

type StackRow = Omit<MediaStack, 'filePaths' | 'topFilePath'> & { topFilePath: string | null };

const allStacks = statement<[], StackRow>('SELECT * FROM media_stacks ORDER BY createdAt');
const allMembers = statement<[], { stackId: string; filePath: string }>(
  'SELECT stackId, filePath FROM media_stack_items ORDER BY stackId, position, addedAt',
);

const storeStack = statement<[MediaStack]>(`
  INSERT INTO media_stacks (stackId, topFilePath, createdAt, updatedAt)
  VALUES (@stackId, @topFilePath, @createdAt, @updatedAt)
  ON CONFLICT (stackId) DO UPDATE SET topFilePath = excluded.topFilePath, updatedAt = excluded.updatedAt`);
// A file is in one stack at most, so it leaves the one that it was in.
const storeMember = statement<[{ stackId: string; filePath: string; position: number; addedAt: number }]>(
  upsertSql('media_stack_items', ['filePath'], ['stackId', 'position', 'addedAt']),
);
const setTop = statement<[topFilePath: string, updatedAt: number, stackId: string]>(
  'UPDATE media_stacks SET topFilePath = ?, updatedAt = ? WHERE stackId = ?',
);

const removeMembers = statement<[stackId: string, staying: string]>(
  'DELETE FROM media_stack_items WHERE stackId = ? AND filePath NOT IN (SELECT value FROM json_each(?))',
);
const removeStack = statement<[stackId: string]>('DELETE FROM media_stacks WHERE stackId = ?');
const removeSmallStacks = statement<[]>(`
  DELETE FROM media_stacks WHERE
    (SELECT count(*) FROM media_stack_items AS item WHERE item.stackId = media_stacks.stackId) < 2`);
const removeMembersWithoutStack = statement<[]>(
  'DELETE FROM media_stack_items WHERE stackId NOT IN (SELECT stackId FROM media_stacks)',
);

export function getAllMediaStacks(): MediaStack[] {
  const members = Map.groupBy(allMembers.all(), ({ stackId }) => stackId);
  return allStacks.all().flatMap((row) => {
    const filePaths = members.get(row.stackId)?.map(({ filePath }) => filePath) ?? [];
    return normalizeMediaStack({ ...row, filePaths }) ?? [];
  });
}

/** Makes the stack, or replaces its members and its top. Its files leave the stacks that they were in. */
export function upsertMediaStack(given: MediaStack): void {
  const stack = normalizeMediaStack(given);
  if (!stack) return;
  storeWork(() => {
    storeStack.run(stack);
    removeMembers.run(stack.stackId, asList(stack.filePaths));
    const addedAt = Date.now();
    stack.filePaths.forEach((filePath, position) => {
      storeMember.run({ stackId: stack.stackId, filePath, position, addedAt });
    });
    removeSmallStacks.run();
    removeMembersWithoutStack.run();
  });
}

export function deleteMediaStack(stackId: string): void {
  storeWork(() => {
    removeMembers.run(stackId, asList([]));
    removeStack.run(stackId);
  });
}

export function setMediaStackTop(stackId: string, topFilePath: string): void {
  storeWork(() => setTop.run(topFilePath, Date.now(), stackId));
}
