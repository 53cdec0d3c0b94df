import { expect, it } from 'vitest';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { PathMap } from '../pathMap.ts';
import { exampleState, namesOf } from '../testing/exampleState.ts';
import type { FileListInputs } from './fileListInputs.ts';
import { getFilteredAndSortedFiles } from './filteredFiles.ts';

const state = exampleState(
  {
    IMG_9: {
      fileSize: 30,
      metadata: {
        creationTime: '2024-03-05 10:00:00',
        resolution: '6000x4000',
        focalLength: '105 mm',
        fps: '',
      },
    },
    IMG_10: {
      fileSize: 20,
      metadata: { creationTime: '1970-01-01T00:00:00Z', resolution: '6000', fps: '29.97' },
    },
    桜: {
      fileSize: 30,
      codecType: 'JPEG',
      metadata: {
        creationTime: '2024-03-05T09:00:00.5',
        lensModel: 'Z 50',
        focalLength: '24 mm',
        fps: 'Unknown',
      },
    },
    clip: {
      codecType: 'MOV',
      metadata: { creationTime: 'unknown', resolution: '3840x2160', durationSeconds: 9, fps: '120' },
    },
    bare: {},
  },
  { settledRatings: new Map([['/photos/bare', 2]]) },
);

it.each<[FileListInputs['sortBy'], ascending: string, descending: string]>([
  ['fileName', 'bare clip IMG_10 IMG_9 桜', '桜 IMG_9 IMG_10 clip bare'],
  ['date', '桜 IMG_9 IMG_10 clip bare', 'IMG_10 clip bare IMG_9 桜'],
  ['format', '桜 clip IMG_9 IMG_10 bare', 'IMG_9 IMG_10 bare clip 桜'],
  ['fileSize', 'clip bare IMG_10 IMG_9 桜', 'IMG_9 桜 IMG_10 clip bare'],
  ['rating', 'IMG_9 IMG_10 桜 clip bare', 'bare IMG_9 IMG_10 桜 clip'],
  ['lens', 'IMG_9 IMG_10 clip bare 桜', '桜 IMG_9 IMG_10 clip bare'],
  ['cameraModel', 'IMG_9 IMG_10 桜 clip bare', 'IMG_9 IMG_10 桜 clip bare'],
  ['focalLength', 'IMG_10 clip bare 桜 IMG_9', 'IMG_9 桜 IMG_10 clip bare'],
  ['resolution', 'IMG_10 桜 bare clip IMG_9', 'IMG_9 clip IMG_10 桜 bare'],
  ['duration', 'IMG_9 IMG_10 桜 bare clip', 'clip IMG_9 IMG_10 桜 bare'],
  ['fps', 'IMG_9 桜 bare IMG_10 clip', 'clip IMG_10 IMG_9 桜 bare'],
])('by %s: %s', (sortBy, ascending, descending) => {
  expect(namesOf(getFilteredAndSortedFiles({ ...state, sortBy, sortOrder: 'asc' }))).toBe(ascending);
  expect(namesOf(getFilteredAndSortedFiles({ ...state, sortBy, sortOrder: 'desc' }))).toBe(descending);
});

it.each<Pick<FileListInputs, 'sortBy' | 'sortOrder'>>([
  { sortBy: 'date', sortOrder: 'asc' },
  { sortBy: 'lens', sortOrder: 'desc' },
  { sortBy: 'fileName', sortOrder: 'desc' },
  { sortBy: 'fileSize', sortOrder: 'asc' },
])('by $sortBy while files and metadata come and change, as if all were sorted anew', (sorting) => {
  const many = exampleState(Object.fromEntries(Array.from({ length: 40 }, (_, number) => [number, {}])));
  const pathsOfEvery = (nth: number) =>
    many.files.filter((_, index) => index % nth === 0).map(({ filePath }) => filePath);
  let lookup = new PathMap<FileMetadata>();
  const lookups = [7, 3, 5, 1, 11, 2].map((nth) => {
    lookup = lookup.without(pathsOfEvery(nth + 2)).with(
      pathsOfEvery(nth).map((filePath, index) => {
        const digit = 1 + ((index * 7 + nth) % 5);
        return [filePath, { creationTime: `2024-03-0${digit} 10:00:00`, lensModel: `Z ${digit}` }];
      }),
    );
    return lookup;
  });
  const found = lookups.map((fileMetadataMap, batch) => {
    const files = many.files.slice(0, 15 + 5 * batch);
    const saved = files.map((file, index) => (index % 6 === batch ? { ...file, fileSize: index % 4 } : file));
    return { ...many, ...sorting, files: saved, fileMetadataMap };
  });
  const whileFound = found.map((state) => namesOf(getFilteredAndSortedFiles(state)));
  const anew = found.map((state) => {
    getFilteredAndSortedFiles({ ...state, sortOrder: sorting.sortOrder === 'asc' ? 'desc' : 'asc' });
    return namesOf(getFilteredAndSortedFiles(state));
  });
  expect(whileFound).toEqual(anew);
});
