// What a phone learns of one still. The file index tells it, and where that is silent, the stored metadata.
import { readFile } from 'node:fs/promises';
import { mapValues } from 'es-toolkit';
import { asObject, parseRecordJson } from '../../../common/base/json.ts';
import { looseNumber } from '../../../common/base/numbers.ts';
import type { RemoteAfPoint, RemoteFileMeta, RemoteThumbMeta } from '../../../common/remote/library.ts';
import { verifyOutputUpright } from '../../pictures/index.ts';
import {
  getCachedEntryReadOnly,
  getColorLabel,
  getCustomTagAssignmentsForFile,
  getFileIndexEntry,
  getRating,
  upsertFileIndexHints,
} from '../../store/index.ts';

function readRecords(filePath: string) {
  const cached = getCachedEntryReadOnly(filePath);
  return { index: getFileIndexEntry(filePath), cached, metadata: parseRecordJson(cached?.metadata) ?? {} };
}

/** Where the thumbnail's proportions contradict what is recorded, the record is corrected. */
export async function readRemoteThumbMeta(filePath: string): Promise<RemoteThumbMeta> {
  const { index, cached, metadata } = readRecords(filePath);
  const orientation =
    index?.orientation ?? (typeof metadata.orientation === 'number' ? metadata.orientation : null);
  const inMetadata = typeof metadata.preRotated === 'boolean' ? metadata.preRotated : null;
  const recorded = typeof index?.preRotated === 'number' ? index.preRotated === 1 : inMetadata;

  const isQuarterTurn = orientation !== null && orientation > 4;
  const thumbnail = isQuarterTurn && (await readFirst([index?.thumbPath, cached?.thumbPath]));
  if (!thumbnail) return { orientation, preRotated: recorded };
  const preRotated = verifyOutputUpright(thumbnail.jpeg, orientation, recorded ?? false);
  if (preRotated !== recorded)
    upsertFileIndexHints({ filePath, orientation, preRotated, thumbPath: thumbnail.path });
  return { orientation, preRotated };
}

/** A thumbnail may have been deleted since it was recorded. */
async function readFirst(paths: (string | null | undefined)[]) {
  for (const path of paths) {
    const jpeg = path && (await readFile(path).catch(() => null));
    if (jpeg) return { path, jpeg };
  }
  return null;
}

export async function readRemoteFileMeta(filePath: string): Promise<RemoteFileMeta> {
  const { index, metadata } = readRecords(filePath);
  const text = (key: keyof RemoteFileMeta['exif']) =>
    index?.[key] ?? (typeof metadata[key] === 'string' ? metadata[key] || null : null);
  return {
    ok: true,
    rating: getRating(filePath),
    colorLabel: getColorLabel(filePath),
    customTagIds: getCustomTagAssignmentsForFile(filePath),
    ...(await readRemoteThumbMeta(filePath)),
    exif: {
      creationTime: index?.overriddenCreationTime ?? text('creationTime'),
      cameraModel: text('cameraModel'),
      lensModel: text('lensModel'),
      aperture: text('aperture'),
      exposureTime: text('exposureTime'),
      iso: text('iso'),
      focalLength: text('focalLength'),
      resolution: text('resolution'),
    },
    afPoint:
      normalizeRemoteAfPoint(parseRecordJson(index?.afPoint)) ?? normalizeRemoteAfPoint(metadata.afPoint),
  };
}

function normalizeRemoteAfPoint(value: unknown): RemoteAfPoint | null {
  const { x, y, w, h, imgW, imgH, areaMode } = asObject(value) ?? {};
  const box = mapValues({ x, y, w, h, imgW, imgH }, looseNumber);
  const isUsable = Object.values(box).every(Number.isFinite) && box.imgW > 0 && box.imgH > 0;
  return isUsable ? { ...box, areaMode: typeof areaMode === 'string' ? areaMode : '' } : null;
}
