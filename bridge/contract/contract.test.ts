/*
 * Loads the family files of this folder and compares their method names and channels with each
 * other and with `contract`.
 */
import { readdirSync } from 'node:fs';
import { expect, it } from 'vitest';
import { contract } from './index.ts';

type Family = Record<string, { channel: string }>;

// Read from the files: in `contract`, a name that two families share has already replaced the first one's method.
const files = readdirSync(import.meta.dirname).filter((file) => !/^(index|kinds|.*\.test)\.ts$/.test(file));
/**
 * `kinds.ts` exports helpers instead of families, and `index.ts` would bring every name a second
 * time, so neither is loaded.
 */
const modules: Record<string, Family>[] = await Promise.all(
  files.filter((file) => file.endsWith('.ts')).map((file) => import(/* @vite-ignore */ `./${file}`)),
);
const methods = modules
  .flatMap((module) => Object.values(module))
  .flatMap((family) => Object.entries(family));
const names = methods.map(([name]) => name);

/**
 * Keeps each value that is not at its first place: of a, b, a it returns the last a.
 */
const duplicates = (values: string[]) => values.filter((value, index) => values.indexOf(value) !== index);

it('uses no method name and no channel twice', () => {
  expect(duplicates(names)).toEqual([]);
  expect(duplicates(methods.map(([, { channel }]) => channel))).toEqual([]);
});

it('leaves out no family', () => {
  expect(names.filter((name) => !(name in contract))).toEqual([]);
});
