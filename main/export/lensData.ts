// Copies the lens data that the camera recorded into an export, where the user has installed exiftool.

import { readFile, writeFile } from 'node:fs/promises';
import path from 'node:path';
import { messageOf } from '../../common/base/errors.ts';
import { EXPORT_SOFTWARE } from '../../common/export/software.ts';
import {
  getExiftoolPath,
  type LensMetadataProbe,
  readLensMetadataViaExiftool,
  rewriteWithExiftool,
} from '../metadata/index.ts';
import { inTemporaryFolder } from '../programs/index.ts';

const WRITABLE_EXTENSIONS = ['.jpg', '.jpeg', '.tif', '.tiff'];

/**
 * The file that is to lie at `savePath`, with the original's lens data; as it was where that can't be done. exiftool
 * works in a folder of ours, so what it leaves behind when it is ended never lies among the user's pictures.
 */
export async function withOriginalLensData(
  data: Buffer,
  savePath: string,
  originalPath: string | undefined,
): Promise<Buffer> {
  const extension = path.extname(savePath).toLowerCase();
  if (!originalPath || !WRITABLE_EXTENSIONS.includes(extension) || !getExiftoolPath()) return data;
  try {
    return await inTemporaryFolder('kivo-export-', async (folder) => {
      const copy = path.join(folder, `export${extension}`);
      const [lens] = await Promise.all([readLensMetadataViaExiftool(originalPath), writeFile(copy, data)]);
      await rewriteWithExiftool(lensCopyArguments(path.resolve(originalPath), copy, lens));
      return readFile(copy);
    });
  } catch (error) {
    console.warn('[export-metadata] Lens metadata copy failed:', messageOf(error));
    return data;
  }
}

function lensCopyArguments(originalPath: string, exportedPath: string, lens: LensMetadataProbe) {
  const assign = (value: string | null, ...tags: string[]) =>
    value ? tags.map((tag) => `-${tag}=${value}`) : [];
  return [
    ...['-overwrite_original', '-P', '-m', '-TagsFromFile', originalPath, '-EXIF:LensInfo'],
    ...assign(lens.lensModel, 'EXIF:LensModel', 'XMP-exifEX:LensModel', 'XMP-aux:Lens'),
    ...assign(lens.lensMake, 'EXIF:LensMake'),
    ...assign(lens.lensSerialNumber, 'EXIF:LensSerialNumber', 'XMP-aux:LensSerialNumber'),
    ...['-Orientation#=1', `-Software=${EXPORT_SOFTWARE}`, exportedPath],
  ];
}
