// What a phone learns of one still. The file index tells it, and where that is silent, the stored metadata.
import { mapValues } from 'es-toolkit';
import { asObject, parseRecordJson } from '../../../common/base/json.ts';
import { looseNumber } from '../../../common/base/numbers.ts';
import { transformAfPointForEditedPreview } from '../../../common/edit/editedGeometry.ts';
import { isRotated90, rotateAfPointFromUpright } from '../../../common/metadata/orientation.ts';
import type { RemoteAfPoint, RemoteFileMeta, RemoteThumbMeta } from '../../../common/remote/library.ts';
import { findShownThumbnail } from '../../pictures/index.ts';
import {
  getCachedEntryReadOnly,
  getColorLabel,
  getCustomTagAssignmentsForFile,
  getEditParams,
  getFileEntries,
  getFileIndexEntry,
  getRating,
} from '../../store/index.ts';

function readRecords(filePath: string) {
  const metadata = parseRecordJson(getCachedEntryReadOnly(filePath)?.metadata) ?? {};
  return { index: getFileIndexEntry(filePath), metadata };
}

/** The thumbnail itself tells whether its pixels are turned already, as for the desktop's cards. */
export async function readRemoteThumbMeta(filePath: string): Promise<RemoteThumbMeta> {
  const { index, metadata } = readRecords(filePath);
  const orientation =
    index?.orientation ?? (typeof metadata.orientation === 'number' ? metadata.orientation : null);
  const thumbnail = isRotated90(orientation ?? 1) ? await findShownThumbnail(filePath) : null;
  if (thumbnail) return { orientation, preRotated: thumbnail.preRotated };

  const inMetadata = typeof metadata.preRotated === 'boolean' ? metadata.preRotated : null;
  return {
    orientation,
    preRotated: typeof index?.preRotated === 'number' ? index.preRotated === 1 : inMetadata,
  };
}

export async function readRemoteFileMeta(filePath: string): Promise<RemoteFileMeta> {
  const { index, metadata } = readRecords(filePath);
  const thumbMeta = await readRemoteThumbMeta(filePath);
  const { fileSize, mtime } = getFileEntries([filePath])[0] ?? { fileSize: 0, mtime: 0 };
  const afPoint =
    normalizeRemoteAfPoint(parseRecordJson(index?.afPoint)) ?? normalizeRemoteAfPoint(metadata.afPoint);
  const text = (key: keyof RemoteFileMeta['exif']) =>
    index?.[key] ?? (typeof metadata[key] === 'string' ? metadata[key] || null : null);
  return {
    ok: true,
    fileSize,
    mtime,
    rating: getRating(filePath),
    colorLabel: getColorLabel(filePath),
    customTagIds: getCustomTagAssignmentsForFile(filePath),
    ...thumbMeta,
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
    afPoint: afPoint && inShownPicture(afPoint, filePath, thumbMeta.orientation ?? 1),
  };
}

/**
 * The focus point in the edited photo, which is what a phone shows. Null when that place was cropped away. The phone
 * turns the point by the file's orientation, so the answer is not turned yet.
 */
function inShownPicture(afPoint: RemoteAfPoint, filePath: string, orientation: number): RemoteAfPoint | null {
  const row = getEditParams(filePath);
  if (!row) return afPoint;
  const moved = transformAfPointForEditedPreview(afPoint, row, { sourceOrientation: orientation });
  return moved ? rotateAfPointFromUpright(moved, orientation) : null;
}

function normalizeRemoteAfPoint(value: unknown): RemoteAfPoint | null {
  const { x, y, w, h, imgW, imgH, areaMode } = asObject(value) ?? {};
  const box = mapValues({ x, y, w, h, imgW, imgH }, looseNumber);
  const isUsable = Object.values(box).every(Number.isFinite) && box.imgW > 0 && box.imgH > 0;
  return isUsable ? { ...box, areaMode: typeof areaMode === 'string' ? areaMode : '' } : null;
}
