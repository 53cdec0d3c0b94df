import { folderOf } from '../../../common/base/paths.ts';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import { parseCreationTimeToEpochMs } from '../../../common/metadata/captureTime.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { isNikonCameraMake } from './focusDistance.ts';
import type { Lookup } from './lookup.ts';

/** How long after its first frame a burst can go on. */
const NIKON_BURST_STACK_SPAN_MS = 5 * 60 * 1000;

interface NikonBurst {
  /** The key by which the user's choices for the burst are kept. */
  key: string;
  /** At least two, in the order in which they were taken. */
  frames: readonly FileEntry[];
}

interface Frame {
  file: FileEntry;
  metadata: FileMetadata;
  time: number;
  index: number;
}

/** The stills that Nikon Z cameras took in one go. */
export function nikonBursts(files: readonly FileEntry[], metadataMap: Lookup<FileMetadata>): NikonBurst[] {
  const frames = files.flatMap((file, index): Frame[] => {
    const metadata = metadataMap.get(file.filePath);
    if (!metadata || !isNikonZBurstCandidate(file, metadata)) return [];
    const time = parseCreationTimeToEpochMs(metadata.creationTime);
    return time === null ? [] : [{ file, metadata, time, index }];
  });
  const groups = Map.groupBy(
    frames,
    ({ file, metadata: { cameraModel, burstGroupId } }) =>
      `nikon-z-burst|${folderOf(file.filePath)}|${cameraModel}|${burstGroupId}`,
  );
  return [...groups].flatMap(([groupKey, group]) =>
    splitIntoBursts(group)
      .filter((burst) => burst.frames.length > 1)
      .map(({ start, frames }) => ({
        key: `${groupKey}|${Math.floor(start / NIKON_BURST_STACK_SPAN_MS)}`,
        frames: frames.map(({ file }) => file),
      })),
  );
}

function isNikonZBurstCandidate({ mediaType }: FileEntry, metadata: FileMetadata): boolean {
  if (mediaType !== 'still' || !metadata.burstGroupId || metadata.burstGroupId < 0) return false;
  return isFromNikonZ(metadata);
}

/** Whether it was taken with a camera that numbers its bursts. */
export function isFromNikonZ({ cameraMake, cameraModel }: FileMetadata): boolean {
  return isNikonCameraMake(cameraMake) && /^nikon\s*z/i.test(cameraModel ?? '');
}

/** Cameras use the number of a burst again, so frames that are far apart in time belong to different bursts. */
function splitIntoBursts(group: readonly Frame[]): { start: number; frames: Frame[] }[] {
  const bursts: { start: number; frames: Frame[] }[] = [];
  for (const frame of group.toSorted((a, b) => a.time - b.time || stackSortValue(a) - stackSortValue(b))) {
    const burst = bursts.at(-1);
    if (burst && frame.time - burst.start <= NIKON_BURST_STACK_SPAN_MS) burst.frames.push(frame);
    else bursts.push({ start: frame.time, frames: [frame] });
  }
  return bursts;
}

/** Orders frames with the same capture time: by the camera's count, else by the number in the file name. */
function stackSortValue({ file, metadata, index }: Frame): number {
  const [, numberInName] = /(\d+)(?:\.[^.]*)?$/.exec(file.fileName) ?? [];
  return metadata.fileNumber ?? metadata.shutterCount ?? Number(numberInName ?? index);
}
