import { beforeEach, expect, it } from 'vitest';
import { hasPathPrefix } from '../../../common/base/paths.ts';
import { library } from '../connection.ts';
import { openLibrary } from '../open.ts';
import { withTemporaryUserData } from '../testing/temporaryLibrary.ts';
import { hasPathPrefixSql, withoutTrailingSeparator } from './paths.ts';

withTemporaryUserData();
beforeEach(openLibrary);

it.each([
  ['/a/b', ['/a/b', '/a/b/c', '/a/b/c/d'], ['/a', '/a/bc', '/a/b c', '/a/b.c', '/A/b/c', '/a/b0']],
  ['/a/b_c', ['/a/b_c/d'], ['/a/bxc/d', '/a/b_cd']],
  ['/a/100%', ['/a/100%/d'], ['/a/100x/d', '/a/100%x/d']],
  ['/a/日本', ['/a/日本/d'], ['/a/日本語/d']],
  ['D:\\Photos', ['D:\\Photos\\x'], ['D:\\Photos]', 'D:\\Photos 2\\x', 'd:\\Photos\\x']],
  ['D:\\', ['D:\\', 'D:\\x', 'D:\\Photos\\x'], ['E:\\x']],
])('the database, too, knows what lies in %s', (folder, inside, outside) => {
  const isInside = library()
    .prepare(`SELECT ${hasPathPrefixSql('path')} FROM (SELECT @path AS path)`)
    .pluck();
  const from = withoutTrailingSeparator(folder);
  for (const path of [...inside, ...outside]) {
    expect([path, Boolean(isInside.get({ path, from }))]).toEqual([path, inside.includes(path)]);
    expect([path, hasPathPrefix(path, folder)]).toEqual([path, inside.includes(path)]);
  }
});
