import { parseRecordJson } from '../../common/base/json.ts';
import { readStillMetadata } from '../metadata/index.ts';
import { getCachedEntryByFilePath } from '../store/index.ts';

const WALL_CLOCK = /^(\d{4})[-:](\d\d)[-:](\d\d)[T ](\d\d:\d\d:\d\d)/;

/** As "2024-05-01T12:34:56": by the camera's clock, or else the time of the last change in UTC. */
export async function getCaptureDate(filePath: string, mtime: Date): Promise<string> {
  const cached = parseRecordJson(getCachedEntryByFilePath(filePath)?.metadata);
  return (
    normalizeLightroomDate(cached?.creationTime) ??
    normalizeLightroomDate((await readStillMetadata(filePath))?.metadata.creationTime) ??
    formatDateForLightroom(mtime)
  );
}

export function normalizeLightroomDate(text: unknown): string | undefined {
  if (typeof text !== 'string') return undefined;
  const [, year, month, day, time] = WALL_CLOCK.exec(text.trim()) ?? [];
  if (time) return `${year}-${month}-${day}T${time}`;
  const moment = new Date(text);
  return Number.isNaN(moment.getTime()) ? undefined : formatDateForLightroom(moment);
}

const formatDateForLightroom = (moment: Date) => moment.toISOString().replace(/\.\d+Z$/, '');
