import { expect, it } from 'vitest';
import { getCurrentVisibleFiles, selectOnly, useFileStore } from '../state/index.ts';
import { exampleFile, exampleWindow } from '../state/testing/exampleWindow.ts';
import { countSelectedStills, stillsIn } from './geotagging/scopes.ts';
import { targetsOf } from './times/targets.ts';

it('corrects the times and positions of all photos in a closed stack that the filter shows, each once', () => {
  exampleWindow();
  const { getState, setState } = useFileStore;
  const top = exampleFile('/1a.nef');
  const files = [top, ...['/2a.nef', '/3b.nef', '/4a.nef'].map((filePath) => exampleFile(filePath))];
  getState().addFiles(files);
  getState().createMediaStack(['/1a.nef', '/2a.nef', '/3b.nef']);
  getState().restoreEditVariants([Object({ variantId: 'v', originalFilePath: '/4a.nef' })]);
  getState().setVisibleMediaStacksExpanded(false);

  const corrected = () => {
    const state = getState();
    const paths = targetsOf(state);
    expect(stillsIn('selection', state).map(({ filePath }) => filePath)).toEqual(paths);
    expect(countSelectedStills(state)).toBe(paths.length);
    return paths.join(' ');
  };
  setState(selectOnly(top));
  expect(corrected()).toBe('/1a.nef /2a.nef /3b.nef');
  getState().selectAll(getCurrentVisibleFiles(getState()));
  expect(corrected()).toBe('/1a.nef /2a.nef /3b.nef /4a.nef');
  setState({ filters: { ...getState().filters, fileNamePattern: 'a' } });
  expect(corrected()).toBe('/1a.nef /2a.nef /4a.nef');
});
