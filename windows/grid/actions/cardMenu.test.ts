import { expect, it, vi } from 'vitest';
import { type DisplayFileEntry, useFileStore } from '../../state/index.ts';
import { cardContext } from './cardContext.ts';
import { cardMenu } from './cardMenu.ts';
import { metadataSummary } from './metadataSummary.ts';

const still: DisplayFileEntry = {
  filePath: '/p/a.nef',
  fileName: 'a.nef',
  fileSize: 1,
  mtime: 0,
  extension: '.nef',
  codecType: 'NEF',
  mediaType: 'still',
};
const clip: DisplayFileEntry = { ...still, codecType: 'MOV', mediaType: 'movie' };
const member: DisplayFileEntry = {
  ...still,
  stackInfo: {
    displayStackId: 'auto:1',
    stackKey: '1',
    kind: 'nikon-burst',
    topFilePath: '/p/b.nef',
    memberFilePaths: ['/p/b.nef', '/p/a.nef'],
    visibleCount: 2,
    isTop: false,
    isExpanded: true,
  },
};

// Before the imports: some labels are chosen once.
vi.hoisted(() => vi.stubGlobal('navigator', { platform: 'MacIntel' }));

const textOf = (key: string, ..._values: unknown[]) => key.replace('file.', '');

/** The keys of the offered entries, in brackets where they are greyed out, with a line for each separator. */
function offered(file: DisplayFileEntry, targets: readonly string[]): string {
  const store = {
    ...useFileStore.getState(),
    selectedFiles: new Set(targets),
    gpxFilePaths: new Set(['/p/a.nef']),
  };
  const apps = [
    { name: 'Darkroom', path: '/apps/darkroom' },
    { name: 'Gone', path: '' },
  ];
  const entries = cardMenu({ store, file, targets }, apps, textOf);
  return entries
    .map((entry) => {
      if (entry === 'separator') return '|';
      return 'disabled' in entry && entry.disabled ? `(${entry.label})` : entry.label;
    })
    .join(' ');
}

const marks = 'setRating setColor';

it.each<[string, DisplayFileEntry, string[], string]>([
  [
    'a still',
    still,
    ['/p/a.nef'],
    `edit export.action | ${marks} | copy openFinder | openIn createVariant | copyMetadata | removeGpx | rescan`,
  ],
  [
    'a still out of reach',
    { ...still, isOffline: true },
    ['/p/a.nef'],
    `export.action | ${marks} | (copy) (openFinder) | (openIn) | copyMetadata | removeGpx | (rescan)`,
  ],
  [
    'two stills',
    still,
    ['/p/a.nef', '/p/b.nef'],
    `export.action | ${marks} | copy openFinder | stackSelected | copyMetadata | removeGpx | rescan`,
  ],
  ['a clip', clip, ['/p/a.nef'], `${marks} | copy openFinder | videoExtract | copyMetadata | rescan`],
  [
    'a frame of an open burst',
    member,
    ['/p/x.nef'],
    `edit export.action | ${marks} | copy openFinder | openIn createVariant | setStackTop ignoreAutoStack | copyMetadata | rescan`,
  ],
])('the menu of %s offers what applies', (_, file, targets, expected) => {
  expect(offered(file, targets)).toBe(expected);
});

it('shows the keys by which the user rates', () => {
  const customTagSettings = { enabled: true, numberShortcutSwapEnabled: true, tags: [] };
  const store = { ...useFileStore.getState(), customTagSettings };
  const entries = cardMenu({ store, file: still, targets: [still.filePath] }, [], textOf);
  expect(entries[3]).toMatchObject({ entries: { 3: { label: '★★★', shortcut: 'Mod+3' } } });
});

it('sums up in one line how a picture was taken', () => {
  const metadata = {
    cameraModel: 'NIKON Z 8',
    lensModel: null,
    iso: '400',
    aperture: 'f/4',
    profile: 'Flat',
    codec: 'apcn',
    resolution: '3840x2160',
    fps: '25',
    creationTime: '2024-05-01T10:20:30',
  };
  expect(metadataSummary(metadata, 'still')).toBe('NIKON Z 8 | ISO 400 | f/4 | Flat | 2024/05/01 10:20:30');
  expect(metadataSummary(metadata, 'movie')).toBe(
    'NIKON Z 8 | ISO 400 | f/4 | ProRes 422 / SDR | 4K | 25fps | 2024/05/01 10:20:30',
  );
  expect(metadataSummary({ ...metadata, fps: 'Unknown' }, 'movie')).not.toContain('Unknown');
});

it('copies what is known by the time that the entry is chosen', () => {
  const writeText = vi.fn(async () => {});
  vi.stubGlobal('navigator', { platform: 'MacIntel', clipboard: { writeText } });
  const entries = cardMenu(cardContext(still), [], textOf);
  useFileStore
    .getState()
    .batchSetFileMetadata([{ filePath: still.filePath, metadata: { cameraModel: 'NIKON Z 8' } }]);
  for (const entry of entries)
    if (entry !== 'separator' && 'onSelect' in entry && entry.label === 'copyMetadata') entry.onSelect();
  expect(writeText).toHaveBeenCalledWith('NIKON Z 8');
});

it('offers to paste an edit onto the selected stills only', () => {
  const editClipboard = { params: {}, cropJson: null, keys: ['exposure'], cropMode: 'merge' } as const;
  const store = { ...useFileStore.getState(), editClipboard, editedFilePaths: new Set(['/p/b.jpg']) };
  const context = { store, file: still, targets: ['/p/a.nef', '/p/b.jpg', '/p/c.mov'] };
  const labels = cardMenu(
    context,
    [],
    (key: string, ...values: unknown[]) => key + JSON.stringify(values),
  ).map((entry) => (entry === 'separator' ? '' : entry.label));
  expect(labels.filter((label) => /(copy|paste|remove)Edit/.test(label))).toEqual([
    'file.pasteEdit[{"params":1,"count":2}]',
    'file.removeEdit[]',
  ]);
});
