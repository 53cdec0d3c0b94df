/*
 * Checks what the trash setting answers while no choice is stored, and that a stored choice wins.
 */
import { expect, it } from 'vitest';
import { openLibrary } from '../store/index.ts';
import { withTemporaryUserData } from '../store/testing/temporaryLibrary.ts';
import { isTrashEnabled, setTrashEnabled } from './trashEnabled.ts';
import { cleanupEmptyUnits, openUnit } from './trashFolder.ts';

withTemporaryUserData();

it('is off in a new library, and stays on in one that has used it until the user turns it off', async () => {
  openLibrary();
  expect(isTrashEnabled()).toBe(false);
  await openUnit('2024-05-03_091502');
  await cleanupEmptyUnits();
  // The emptied unit's folder is gone, but the trash folder around it remains, which is enough.
  expect(isTrashEnabled()).toBe(true);
  setTrashEnabled(false);
  expect(isTrashEnabled()).toBe(false);
});
