// The commands of the CloudKit helper, and when they may be sent.
import { broadcastAll } from '../../bridge/main/index.ts';
import {
  defineRecord,
  type Field,
  type Infer,
  listOf,
  numberField,
  required,
  stringField,
} from '../../common/base/record.ts';
import { HelperBridge } from '../helperBridge/index.ts';
import { appendToDebugLog } from './debugLog.ts';

/** For commands on whole sets of records. */
export const BATCH_TIMEOUT_MS = 600_000;

export const cloudKitBridge = new HelperBridge({
  program: 'cloudkit-helper',
  name: 'CloudKit helper',
  logTag: '[cloudkit-bridge]',
  failures: {
    notRunning: 'CloudKit bridge not available',
    refused: 'CloudKit error',
    exited: 'CloudKit helper process exited',
    stopped: 'CloudKit bridge stopped',
    timedOut: (command) => `CloudKit command "${command}" timed out`,
    notWritten: (reason) => `CloudKit bridge write failed: ${reason}`,
  },
  closesInput: true,
  onErrorOutput: (text) => appendToDebugLog(`[helper] ${text}`),
});

export const stopCloudKitHelper = () => cloudKitBridge.stop();

let isDeleting = false;

export const isDeletingAll = () => isDeleting;

/** While all is being deleted, a sync would take the empty cloud for the truth and fill it again. */
export const canSync = () => cloudKitBridge.available && !isDeletingAll();

export async function holdSyncDuring<Result>(deletion: () => Promise<Result>): Promise<Result> {
  isDeleting = true;
  try {
    return await deletion();
  } finally {
    isDeleting = false;
  }
}

export const reportProgress = (text: string | null) => broadcastAll('onICloudSyncProgress', text);
export const reportCompleted = () => broadcastAll('onICloudSyncCompleted', Date.now());

const cloudRating = defineRecord({
  /** Despite its name, the key by which all machines know the file. */
  filePath: required(stringField()),
  rating: required(numberField({ min: 0, max: 5, step: 1 })),
  updatedAt: numberField(),
  rawRecordName: stringField(),
});
export type CloudRatingRecord = Infer<typeof cloudRating>;

export const recordNameOf = (record: CloudRatingRecord) => record.rawRecordName || record.filePath;

const cloudFileInfo = defineRecord({ filePath: required(stringField()) });

export const fetchAllRatings = () => fetchAll('fetchAllRatings', cloudRating);

export async function fetchAllFileInfoPaths(): Promise<string[]> {
  const records = await fetchAll('fetchAllFileInfos', cloudFileInfo, BATCH_TIMEOUT_MS);
  return records.map(({ filePath }) => filePath);
}

/** A record that can't be read fails the whole list: left out, it would count as deleted. */
async function fetchAll<Item>(command: string, item: Field<Item>, timeoutMs?: number) {
  const records = listOf(item).parse(await cloudKitBridge.send(command, {}, timeoutMs));
  if (!records) throw new Error(`CloudKit command "${command}" gave an unreadable answer`);
  return records;
}

export const deleteRating = (filePath: string, ratingKey = filePath) =>
  cloudKitBridge.send('deleteRating', { filePath, ratingKey });

export const deleteRatings = (recordNames: readonly string[], timeoutMs?: number) =>
  cloudKitBridge.send('batchDeleteRatings', { recordNames }, timeoutMs);

export const deleteFileInfos = (filePaths: readonly string[]) =>
  cloudKitBridge.send('batchDeleteFileInfos', { filePaths }, BATCH_TIMEOUT_MS);
