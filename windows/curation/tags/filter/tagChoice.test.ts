import { beforeEach, expect, it } from 'vitest';
import { normalizeCustomTagSettings } from '../../../../common/library/customTags.ts';
import { createDefaultFilters, type FileStore, PathMap, useFileStore } from '../../../state/index.ts';
import { exampleFile, exampleWindow } from '../../../state/testing/exampleWindow.ts';
import { filesWith, type TagChoice, withTags, withTagToggled, withUntaggedToggled } from './tagChoice.ts';

const photos = ['/rome/1', '/rome/2', '/rome/3', '/oslo/4'].map((path) => exampleFile(path));

beforeEach(() => {
  exampleWindow();
  useFileStore.setState({
    files: [...photos, exampleFile('/rome/5', { mediaType: 'movie' })],
    customTagSettings: normalizeCustomTagSettings({
      enabled: true,
      tags: [{ code: 'SOL' }, { code: 'GRP' }],
    }),
    fileCustomTags: PathMap.of([
      ['/rome/1', ['sol', 'grp']],
      ['/rome/2', ['sol']],
      ['/oslo/4', ['grp']],
    ]),
  });
});

const both = { customTagIds: ['sol', 'grp'] };

it.each<[choice: Partial<TagChoice>, scope: Partial<FileStore>, names: string]>([
  [{ customTagIds: ['sol'] }, {}, '1 2'],
  [{ ...both, customTagMode: 'and' }, {}, '1'],
  [{ ...both, customTagMode: 'or' }, {}, '1 2 4'],
  [{ ...both, customTagMode: 'or' }, { activeFolder: '/rome' }, '1 2'],
  [{ customTagUntagged: true }, {}, '3 5'],
  [{ customTagUntagged: true }, { mediaMode: 'still' }, '3'],
  [{}, { filters: { ...createDefaultFilters(), hasGpx: true } }, '1 2 3 4 5'],
])('%j finds, with %j, files %s', (choice, scope, names) => {
  const found = filesWith({ ...useFileStore.getState(), ...scope }, choice);
  expect(found.map(({ fileName }) => fileName).join(' ')).toBe(names);
});

it('never looks for tags and for files without tags together', () => {
  const nothing: TagChoice = { customTagIds: [], customTagMode: 'or', customTagUntagged: false };
  const untagged = withUntaggedToggled(withTags(nothing, ['sol', 'grp', 'sol']));
  expect(untagged).toEqual({ ...nothing, customTagUntagged: true });
  expect(withTagToggled(untagged, 'sol')).toEqual({ ...nothing, customTagIds: ['sol'] });
  expect(withTagToggled(withTags(nothing, ['sol', 'grp']), 'sol').customTagIds).toEqual(['grp']);
});
