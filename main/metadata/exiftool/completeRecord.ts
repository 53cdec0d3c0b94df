import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { isLensRange } from '../lensName.ts';
import { isFromCamera } from '../record.ts';
import { readLensMetadataViaExiftool } from './lensProbe.ts';
import { getExiftoolPath, readTags } from './readTags.ts';

/** Adds what a still's maker note holds in a form that only exiftool knows, where the user has it. Never rejects. */
export async function completeWithExiftool(filePath: string, metadata: FileMetadata): Promise<FileMetadata> {
  return { ...metadata, ...(await lensOf(filePath, metadata)), ...(await speedOf(filePath, metadata)) };
}

/** Many cameras write only a number for the lens, or its range. The range stays where no name is known. */
async function lensOf(filePath: string, metadata: FileMetadata): Promise<FileMetadata> {
  const known = metadata.lensModel;
  const isWanted = known ? isLensRange(known) : metadata.focalLength && isFromCamera(metadata);
  if (!isWanted) return {};
  const { lensModel, lensMake, lensSerialNumber } = await readLensMetadataViaExiftool(filePath);
  return {
    lensModel: lensModel && !isLensRange(lensModel) ? lensModel : (known ?? lensModel),
    lensMake: metadata.lensMake ?? lensMake,
    lensSerialNumber: metadata.lensSerialNumber ?? lensSerialNumber,
  };
}

/** Cameras of the early years keep the ISO speed in their maker note, each in a way of its own. */
async function speedOf(filePath: string, { iso, exposureTime }: FileMetadata): Promise<FileMetadata> {
  if (iso || !exposureTime || !getExiftoolPath()) return {};
  try {
    const speeds = Object.values(await readTags(filePath, ['ISO'])).map(Number);
    const speed = speeds.find((each) => each >= 1 && each !== 65535);
    return speed ? { iso: String(Math.round(speed)) } : {};
  } catch (error) {
    console.warn(`[metadata] exiftool could not read the ISO speed of ${filePath}:`, error);
    return {};
  }
}
