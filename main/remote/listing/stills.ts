// The stills of the library as they are sorted and filtered for phones.
import { hash } from 'node:crypto';
import { clamp, memoize } from 'es-toolkit';
import { parseCreationTimeToEpochMs } from '../../../common/metadata/captureTime.ts';
import type { RemoteValueField } from '../../../common/remote/filters.ts';
import type { RemoteFileId, RemoteSortKey, RemoteThumbMeta } from '../../../common/remote/library.ts';
import { getAllEditParamPaths, getStillRows, readMarks } from '../../store/index.ts';

/** A value that a file lacks is the empty text. */
export interface Still extends RemoteThumbMeta, Record<RemoteValueField, string> {
  filePath: string;
  name: string;
  /** The root under which it was found. */
  folderPath: string;
  extension: string;
  codecType: string;
  fileSize: number;
  mtime: number;
  /** The capture time, else the time of the file. */
  date: number | null;
  rating: number;
  colorLabel: number;
  tagIds: readonly string[];
  hasEdit: boolean;
}

export const fileIdOf = (filePath: string): RemoteFileId =>
  hash('sha256', filePath, 'base64url').slice(0, 22);

const NO_TAGS: readonly string[] = [];

/** Reads the stills without their marks, which `refreshMarks` fills in. */
export function readStills(): Still[] {
  const equipmentOf = memoize(parseEquipment);

  return getStillRows().map((row) => {
    const [filePath, name, folderPath, fileSize, mtime, captureTime, orientation, preRotated, json, ...shot] =
      row;
    const equipment = equipmentOf(json);
    return {
      filePath,
      name,
      folderPath,
      extension: equipment.extension,
      codecType: equipment.codecType,
      fileSize,
      mtime,
      date: parseCreationTimeToEpochMs(captureTime) ?? (mtime > 0 ? mtime : null),
      orientation: typeof orientation === 'number' ? orientation : null,
      preRotated: preRotated === null ? null : preRotated === 1,
      cameraModels: equipment.camera,
      lenses: equipment.lens,
      codecs: equipment.format,
      resolutions: equipment.resolution,
      apertures: trimmed(shot[0]),
      exposureTimes: trimmed(shot[1]),
      isos: trimmed(shot[2]),
      focalLengths: trimmed(shot[3]),
      rating: 0,
      colorLabel: 0,
      tagIds: NO_TAGS,
      hasEdit: false,
    };
  });
}

/**
 * Finds stills by their paths. Marks are mostly stored in the order of the files. So the still after the last one is tried
 * first, which is much faster than a look into a large map.
 */
export function createStillFinder(stills: readonly Still[]) {
  const positions = new Map(stills.map(({ filePath }, position) => [filePath, position]));
  let next = 0;
  return (filePath: string): Still | undefined => {
    const position = stills[next]?.filePath === filePath ? next : (positions.get(filePath) ?? -1);
    next = position + 1;
    return stills[position];
  };
}

/** Marks change with every tap, and are read much faster than the files. */
export function refreshMarks(
  stills: readonly Still[],
  findStill: ReturnType<typeof createStillFinder>,
): void {
  for (const still of stills) {
    still.rating = 0;
    still.colorLabel = 0;
    still.tagIds = NO_TAGS;
    still.hasEdit = false;
  }
  for (const [filePath, rating] of readMarks.ratings()) {
    const still = findStill(filePath);
    if (still) still.rating = markOf(rating);
  }
  for (const [filePath, colorId] of readMarks.colorLabels()) {
    const still = findStill(filePath);
    if (still) still.colorLabel = markOf(colorId);
  }
  for (const [filePath, tagIds] of readMarks.customTags()) {
    const still = findStill(filePath);
    if (still) still.tagIds = tagIds;
  }
  for (const filePath of getAllEditParamPaths()) {
    const still = findStill(filePath);
    if (still) still.hasEdit = true;
  }
}

const trimmed = (text: string | null) => text?.trim() ?? '';
const markOf = (stored: number) => clamp(Math.trunc(stored), 0, 5);

function parseEquipment(json: string) {
  const [extension, codecType, camera, lens, resolution] = JSON.parse(json);
  const format = remoteCodecFilterValue(codecType, extension);
  return {
    extension,
    codecType,
    format,
    camera: trimmed(camera),
    lens: trimmed(lens),
    resolution: trimmed(resolution),
  };
}

/** The codec as the filter lists it: "NEF", or "JPEG (JPG)" where codec and extension differ. */
function remoteCodecFilterValue(codecType: string, extension: string): string {
  const [code, ending] = [codecType.trim(), extension.replace(/^\./, '').trim().toUpperCase()];
  return code && ending && code.toUpperCase() !== ending ? `${code} (${ending})` : code || ending;
}

/** DSC_9 comes before DSC_10. */
export const compareNaturally = new Intl.Collator(undefined, { numeric: true }).compare;

type Compare = (a: Still, b: Still) => number;

const byName: Compare = (a, b) => compareNaturally(a.name, b.name);

/** Undated files come last either way. */
function byDate(direction: 1 | -1): Compare {
  return (a, b) => {
    if (a.date === b.date) return byName(a, b);
    if (a.date === null) return 1;
    return b.date === null ? -1 : direction * (a.date - b.date);
  };
}

export const STILL_ORDERS: Record<RemoteSortKey, Compare> = {
  'date-desc': byDate(-1),
  'date-asc': byDate(1),
  'name-asc': byName,
  'name-desc': (a, b) => byName(b, a),
  'size-desc': (a, b) => b.fileSize - a.fileSize || byName(a, b),
  'size-asc': (a, b) => a.fileSize - b.fileSize || byName(a, b),
};
