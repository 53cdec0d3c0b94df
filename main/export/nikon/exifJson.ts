// The SDK helper writes the Exif data of its pictures itself, from a file that we hand it.

import { writeFile } from 'node:fs/promises';
import path from 'node:path';
import { isFiniteNumber } from '../../../common/base/numbers.ts';
import type { ExifSourceMetadata } from '../../../common/export/exportFile.ts';
import { EXPORT_SOFTWARE } from '../../../common/export/software.ts';
import { inTemporaryFolder } from '../../programs/index.ts';
import { getRating } from '../../store/index.ts';
import { parseExifCreationTime } from '../exif/exifTime.ts';
import {
  numberOfRational,
  parseAperture,
  parseExposureTime,
  parseFocalLength,
  parseIso,
  parseWholeFocalLength,
} from '../exif/exifValues.ts';
import { metadataOfExport } from '../exportSource.ts';

/** What is undefined stays out of the file. */
function exifJsonOf(meta: ExifSourceMetadata, rating: number) {
  const { latitude, longitude } = meta;
  return {
    software: EXPORT_SOFTWARE,
    rating: Math.max(0, rating),
    cameraMake: meta.cameraMake || undefined,
    cameraModel: meta.cameraModel || undefined,
    serialNumber: meta.serialNumber || undefined,
    lensModel: meta.lensModel || undefined,
    lensSerialNumber: meta.lensSerialNumber || undefined,
    iso: parseIso(meta.iso) || undefined,
    aperture: numberOfRational(parseAperture(meta.aperture)),
    exposureTime: numberOfRational(parseExposureTime(meta.exposureTime)),
    focalLength: numberOfRational(parseFocalLength(meta.focalLength)),
    focalLength35mm: parseWholeFocalLength(meta.focalLength35mm),
    ...parseExifCreationTime(meta.creationTime),
    ...(isFiniteNumber(latitude) && isFiniteNumber(longitude) && { latitude, longitude }),
  };
}

/**
 * Hands a render the path of that file, or none when there is no metadata or the file can't be written. The file tells
 * where the photo was taken and with which camera. So it lies in a folder that only we can read, and only while the
 * render lasts.
 */
export function withExifJson<Result>(
  sourcePath: string,
  render: (exifJsonPath: string | undefined) => Promise<Result>,
): Promise<Result> {
  const meta = metadataOfExport({ originalPath: sourcePath });
  if (!meta) return render(undefined);
  return inTemporaryFolder('kivo-export-', async (folder) => {
    const jsonPath = path.join(folder, `kivo_exif_${Date.now()}.json`);
    try {
      await writeFile(jsonPath, JSON.stringify(exifJsonOf(meta, getRating(sourcePath))));
    } catch (error) {
      console.warn('[export] the metadata file could not be written:', error);
      return render(undefined);
    }
    return render(jsonPath);
  });
}
