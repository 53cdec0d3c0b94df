import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { getExiftoolPath, readTags } from '../exiftool/readTags.ts';
import { aperture, millimetres } from '../stills/format.ts';

/** A clip in RED's own container, which only exiftool can read. */
export async function readRedClip(filePath: string): Promise<FileMetadata | null> {
  if (!getExiftoolPath()) return null;
  const tags = await readTags(filePath, ['Red:all']);
  const text = (name: string) => (tags[`Red:${name}`] === undefined ? null : String(tags[`Red:${name}`]));
  const [width, height, date, time] = ['ImageWidth', 'ImageHeight', 'DateCreated', 'TimeCreated'].map(text);
  if (!width || !height) return null;
  return {
    codec: 'R3D',
    resolution: `${width}x${height}`,
    fps: text('FrameRate') ?? 'Unknown',
    creationTime: date && time ? `${date.replaceAll(':', '-')} ${time}` : null,
    cameraMake: 'RED',
    cameraModel: text('Model'),
    firmware: text('FirmwareVersion'),
    serialNumber: text('SerialNumber'),
    lensModel: text('Lens'),
    iso: text('ISO'),
    aperture: aperture(Number(text('FNumber'))),
    focalLength: millimetres(Number(text('FocalLength'))),
  };
}
