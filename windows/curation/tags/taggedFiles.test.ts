/*
 * Checks which files are tagged, depending on what is selected, current or shown in the viewer.
 */
import { expect, it } from 'vitest';
import { exampleFile } from '../../state/testing/exampleWindow.ts';
import { tagTargets } from './taggedFiles.ts';

const selectedFile = exampleFile('/current');

// Each row takes away one more source and leaves the later ones filled, so a wrong order of
// precedence would show up as another path.
it.each<[given: string, selection: Parameters<typeof tagTargets>[0], targets: string[]]>([
  [
    'a selection',
    { selectedFiles: new Set(['/a', '/b']), selectedFile, stillPreviewPath: '/shown' },
    ['/a', '/b'],
  ],
  ['a current file', { selectedFiles: new Set(), selectedFile, stillPreviewPath: '/shown' }, ['/current']],
  ['the viewer', { selectedFiles: new Set(), selectedFile: null, stillPreviewPath: '/shown' }, ['/shown']],
  ['nothing', { selectedFiles: new Set(), selectedFile: null, stillPreviewPath: null }, []],
])('with %s, tags %j', (_, selection, targets) => {
  expect(tagTargets(selection)).toEqual(targets);
});
