import { folderOf } from '../../../common/base/paths.ts';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import { parseCreationTimeToEpochMs } from '../../../common/metadata/captureTime.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { isNikonCameraMake } from './focusDistance.ts';
import type { Lookup } from './lookup.ts';

/** In milliseconds, from the first frame. */
const LONGEST_BURST = 5 * 60 * 1000;

export interface NikonBurst {
  /** Under which the user's choices for the burst are kept. */
  key: string;
  /** At least two, in the order in which they were taken. */
  frames: readonly FileEntry[];
}

interface Frame {
  file: FileEntry;
  metadata: FileMetadata;
  time: number;
  place: number;
}

/** The stills that Nikon Z cameras took in one go. */
export function nikonBursts(files: readonly FileEntry[], metadataMap: Lookup<FileMetadata>): NikonBurst[] {
  const frames = files.flatMap((file, place): Frame[] => {
    const metadata = metadataMap.get(file.filePath);
    if (!metadata || !isFrameOfBurst(file, metadata)) return [];
    const time = parseCreationTimeToEpochMs(metadata.creationTime);
    return time === null ? [] : [{ file, metadata, time, place }];
  });
  const groups = Map.groupBy(
    frames,
    ({ file, metadata: { cameraModel, burstGroupId } }) =>
      `nikon-z-burst|${folderOf(file.filePath)}|${cameraModel}|${burstGroupId}`,
  );
  return [...groups].flatMap(([groupKey, group]) =>
    inBursts(group)
      .filter((burst) => burst.frames.length > 1)
      .map(({ start, frames }) => ({
        key: `${groupKey}|${Math.floor(start / LONGEST_BURST)}`,
        frames: frames.map(({ file }) => file),
      })),
  );
}

export function isFrameOfBurst({ mediaType }: FileEntry, metadata: FileMetadata | undefined): boolean {
  if (mediaType !== 'still' || !metadata?.burstGroupId || metadata.burstGroupId < 0) return false;
  return isFromNikonZ(metadata);
}

/** Whether it was taken with a camera that numbers its bursts. */
export function isFromNikonZ({ cameraMake, cameraModel }: FileMetadata): boolean {
  return isNikonCameraMake(cameraMake) && /^nikon\s*z/i.test(cameraModel ?? '');
}

/** Cameras use the number of a group again, so that frames far apart are of different bursts. */
function inBursts(group: readonly Frame[]): { start: number; frames: Frame[] }[] {
  const bursts: { start: number; frames: Frame[] }[] = [];
  for (const frame of group.toSorted((a, b) => a.time - b.time || countOf(a) - countOf(b))) {
    const burst = bursts.at(-1);
    if (burst && frame.time - burst.start <= LONGEST_BURST) burst.frames.push(frame);
    else bursts.push({ start: frame.time, frames: [frame] });
  }
  return bursts;
}

/** Tells frames of the same moment apart: the camera's count, else the number in the file's name. */
function countOf({ file, metadata, place }: Frame): number {
  const [, numberInName] = /(\d+)(?:\.[^.]*)?$/.exec(file.fileName) ?? [];
  return metadata.fileNumber ?? metadata.shutterCount ?? Number(numberInName ?? place);
}
