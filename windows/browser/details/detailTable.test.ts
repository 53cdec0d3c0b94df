import { readFileSync } from 'node:fs';
import path from 'node:path';
import { difference } from 'es-toolkit';
import { expect, it } from 'vitest';
import type { MediaType } from '../../../common/library/mediaFile.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { shownSections } from './detailTable.ts';

const nikon: FileMetadata = {
  fileSize: 1536,
  codec: 'NEF',
  resolution: '8256x5504',
  cameraMake: 'NIKON CORPORATION',
  cameraModel: 'NIKON Z 8',
  bitsPerSample: '14',
  focalLength35mm: '50mm',
  focusDistance: '1.25 m',
  lensPositionAbsolute: 0,
  creationTime: '2024-03-05 14:07:09',
};
const nikonPicture = { resolution: '8256x5504', format: 'NEF', bitDepth: '14-bit', focalLength35mm: '50 mm' };
const nikonFile = { size: '1.5 KB', created: '2024/03/05 14:07:09' };
const unknownFile = { created: '------' };

it.each<[string, MediaType, FileMetadata, Record<string, Record<string, string>>]>([
  [
    'a Nikon still with a focus distance',
    'still',
    nikon,
    {
      camera: { body: 'NIKON Z 8' },
      image: { ...nikonPicture, focusDistance: '1.25 m', lensPosition: '0' },
      file: nikonFile,
    },
  ],
  [
    'a Nikon still that focused at infinity',
    'still',
    { ...nikon, focusDistance: 'Inf' },
    { camera: { body: 'NIKON Z 8' }, image: nikonPicture, file: nikonFile },
  ],
  [
    'a still with values for each channel, taken on the equator',
    'still',
    { bitDepthLuma: '10', bitDepthChroma: '8', latitude: 0, longitude: 139.767124, iso: '100' },
    { image: { bitDepth: '10/8-bit', gps: '0.00000, 139.76712' }, file: unknownFile },
  ],
  [
    'a still of a maker with values of its own',
    'still',
    { lensModel: 'XF35mmF1.4 R', fujiDynamicRange: 'Standard', bitsPerSample: '8, 8, 8' },
    {
      camera: { lens: 'XF35mmF1.4 R' },
      shooting: { dynamicRange: 'Standard' },
      image: { bitDepth: '8-bit' },
      file: unknownFile,
    },
  ],
  [
    'a clip with sound',
    'movie',
    { resolution: '3840x2160', fps: '59.94', audioCodec: 'aac', audioSampleRate: '44100', audioChannels: 2 },
    {
      video: { resolution: '3840x2160', frameRate: '59.94 fps' },
      color: {},
      audio: { codec: 'aac', sampleRate: '44 kHz', channels: 'metadata.stereo' },
      file: unknownFile,
    },
  ],
  [
    'a silent clip whose frame rate is unknown',
    'movie',
    { codec: 'NRAW', fps: '', audioChannels: 1 },
    { video: { codec: 'NRAW' }, color: {}, file: unknownFile },
  ],
])('describes %s', (_, mediaType, metadata, expected) => {
  const sections = shownSections(metadata, mediaType, (key, ..._values): string => key);
  const nameOf = (label: string) => label.replace('metadata.', '');
  expect(
    Object.fromEntries(
      sections.map(({ title, rows }) => [
        nameOf(title),
        Object.fromEntries(rows.map(({ label, value }) => [nameOf(label), value])),
      ]),
    ),
  ).toEqual(expected);
});

/** Fields that only the browser's details panel shows. */
const ONLY_HERE = [
  ...['firmware', 'serialNumber', 'lensSerialNumber', 'focusMode', 'digitalCrop', 'latitude', 'longitude'],
  ...['fujiDynamicRange', 'fujiDynamicRangeSetting', 'fujiAutoDynamicRange', 'fujiDRangePriority'],
  ...['fujiX100ConversionLens', 'hevcProfile', 'chromaSubsampling'],
  ...['bitDepthLuma', 'bitDepthChroma', 'bitsPerSample'],
];
/** Fields that viewer, editor and phone show through shared functions, so their own files don't name them. */
const SHARED = ['cameraMake', 'creationTime', 'creationTimeOverridden', 'fileSize'];

it.each<[file: string, leftOut: string[]]>([
  ['windows/viewer/sidebar/ExifRows.tsx', []],
  ['windows/editor/frame/InfoPanel.tsx', ['profile', 'megapixels']],
  ['common/remote/library.ts', ['profile', 'whiteBalance', 'megapixels', 'codec', 'focalLength35mm']],
])('has each row for stills in %s too, but for those that are left out on purpose', (file, leftOut) => {
  const fields = new Set<string>();
  const read = (_: FileMetadata, field: string) => void fields.add(field);
  shownSections(new Proxy({}, { get: read }), 'still', (key, ..._values): string => key);

  const source = readFileSync(path.join(import.meta.dirname, '../../..', file), 'utf8');
  const missing = [...fields].filter((field) => !new RegExp(`\\b${field}\\b`).test(source));
  expect(difference(missing, [...ONLY_HERE, ...SHARED])).toEqual(leftOut);
});
