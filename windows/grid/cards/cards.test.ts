import { expect, it } from 'vitest';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { thumbOrientationStyle } from '../../../common/metadata/orientation.ts';
import type { DisplayFileEntry } from '../../state/index.ts';
import { stackBadgeTone } from '../../still/index.ts';
import { afBox } from './afBox.ts';
import { formatSize } from './Caption.tsx';
import { cardBadges } from './cardBadges.ts';
import { filesToDrag } from './dragOut.ts';
import { getResolutionLabel } from './resolutionLabel.ts';
import { frameAt } from './useScrub.ts';

const entry = (fileName: string, more: Partial<DisplayFileEntry> = {}): DisplayFileEntry => ({
  filePath: `/p/${fileName}`,
  fileName,
  fileSize: 1,
  mtime: 0,
  extension: '.nef',
  codecType: 'NEF',
  mediaType: 'still',
  ...more,
});
const clip = (codecType: string) => entry('clip', { codecType, mediaType: 'movie' });
const variant = entry('variant', {
  filePath: 'kivoma-variant://1',
  editVariant: {
    variantId: '1',
    originalFilePath: '/p/a.nef',
    label: 'Warm',
    engine: 'libraw',
    color: 'green',
    sortOrder: 0,
  },
});

const nikon: FileMetadata = { cameraMake: 'NIKON', resolution: '8256x5504', focusDistance: '2.0 m' };
const hlg: FileMetadata = {
  codec: 'hvc1',
  resolution: '3840x2160',
  fps: '59.94',
  colorTransfer: 'arib-std-b67',
};

it.each<[string, DisplayFileEntry, FileMetadata | undefined, string]>([
  ['a RAW still', entry('a'), nikon, '45 MP / NEF:yellow / FD 2m / gpx:sky edit:violet'],
  ['an edit variant', variant, nikon, '45 MP / NEF:yellow / LibRaw:emerald FD 2m / gpx:sky edit:violet'],
  ['a clip', clip('MOV'), hlg, '4K / H.265:emerald / 59.94fps / HDR (HLG):teal'],
  ['a clip that nobody has read', clip('MP4'), undefined, ' / MP4:grey /  / '],
  [
    'a clip that is always for grading',
    clip('CRM'),
    { fps: '29.987505' },
    ' / C-RAW:dark-red / 29.987fps / ',
  ],
])('%s wears its badges', (_, file, metadata, expected) => {
  const corners = Object.values(cardBadges(file, { metadata, isEdited: true, hasGpx: true }));
  const texts = corners.map((badges) =>
    badges.map(({ text, tone }) => (tone === 'plain' ? text : `${text}:${tone}`)).join(' '),
  );
  expect(texts.join(' / ')).toBe(expected);
});

it.each([
  ['1920x1080', 'FHD'],
  ['3840 x 2160', '4K'],
  ['640x360', 'SD'],
  ['4096x2160x1', null],
  ['Unknown', null],
])('%s is called %s', (resolution, label) => {
  expect(getResolutionLabel(resolution)).toBe(label);
});

it.each([
  [2 ** 30, '1.0GB'],
  [2 ** 30 - 1, '1024MB'],
  [1_572_864, '2MB'],
])('%d bytes are %s', (bytes, text) => {
  expect(formatSize(bytes)).toBe(text);
});

it.each([
  [6, false, 'rotate(90deg)'],
  [6, true, undefined],
  [3, true, undefined],
  [3, false, 'rotate(180deg)'],
  [1, false, undefined],
  [null, false, undefined],
])('a thumbnail of orientation %s, upright: %s, is turned by %s', (orientation, isUpright, transform) => {
  expect(thumbOrientationStyle(orientation, isUpright)?.transform).toBe(transform);
});

it('frames what the camera focused on, also in a portrait', () => {
  const point = { x: 1500, y: 500, w: 300, h: 200, imgW: 3000, imgH: 2000, areaMode: '' };
  expect(afBox(point, 1)).toEqual({ left: 45.78125, top: 20, width: 8.4375, height: 10 });
  expect(afBox(point, 6)?.left).toBeGreaterThan(50);
  expect(afBox({ ...point, imgW: 0 }, 1)).toBeNull();
});

it.each([
  [-0.1, 0],
  [0.05, 0],
  [0.55, 5],
  [1, 9],
])('at %d of the width stands frame %d of ten', (fraction, frame) => {
  expect(frameAt(fraction, 10)).toBe(frame);
});

it('sets the members of an open burst back behind its top', () => {
  const stack = {
    displayStackId: '',
    stackKey: '',
    kind: 'nikon-burst',
    topFilePath: '',
    memberFilePaths: [],
    visibleCount: 3,
  } as const;
  const toneOf = (isTop: boolean) => stackBadgeTone({ ...stack, isTop, isExpanded: true });
  expect([toneOf(true), toneOf(false)]).toEqual(['amber', 'grey']);
});

it('drags each file once, and none that is out of reach', () => {
  const files = [entry('a.nef'), entry('b.nef'), entry('c.nef', { isOffline: true })];
  const store = {
    files,
    selectedFiles: new Set([variant.filePath, ...files.map(({ filePath }) => filePath)]),
    resolveVariantSourcePath: (path: string | null | undefined) =>
      path === variant.filePath ? '/p/a.nef' : (path ?? ''),
  };
  expect(filesToDrag(store, variant)).toEqual(['/p/a.nef', '/p/b.nef']);
  expect(filesToDrag(store, entry('other.nef'))).toEqual(['/p/other.nef']);
  expect(filesToDrag({ ...store, selectedFiles: new Set([variant.filePath]) }, variant)).toEqual([
    '/p/a.nef',
  ]);
});
