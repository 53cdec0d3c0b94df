// One file becomes one asset in two steps: the asset is created, then it gets its master. From the first step on, the
// catalog answers that it holds the file. So an asset is remembered until its master is through, or an upload that was
// broken off would never be made up for.
import { randomUUID } from 'node:crypto';
import path from 'node:path';
import { asObject } from '../../common/base/json.ts';
import { SingleFlight } from '../../common/base/singleFlight.ts';
import { computeFileSha256 } from '../files/index.ts';
import { readJsonSetting, setSetting } from '../store/index.ts';
import { type Destination, getCatalogId } from './account.ts';
import { hasStatus, lrFetch } from './api.ts';
import { getCaptureDate } from './captureDate.ts';
import type { LightroomHost } from './host.ts';
import { uploadMasterFile } from './master.ts';
import { requireApiKey } from './settings.ts';

/** By account and hash, the path of each asset that may lack its master. */
const UNFINISHED_ASSETS = 'lightroomUnfinishedAssets';
const NOT_FOUND = 404;
const ALREADY_HELD = 412;

export interface LightroomUploadFile {
  readonly filePath: string;
  readonly fileSize: number;
  readonly mtime: Date;
}

interface Upload extends LightroomUploadFile {
  readonly host: LightroomHost;
  readonly destination: Destination;
  readonly apiKey: string;
  readonly sha256: string;
}

type Outcome = 'uploaded' | 'skipped';

/** Two runs that come to the same file send it once. */
const uploads = new SingleFlight<Outcome>();

export async function uploadAsset(
  host: LightroomHost,
  destination: Destination,
  file: LightroomUploadFile,
): Promise<Outcome> {
  const apiKey = requireApiKey();
  const upload = { ...file, host, destination, apiKey, sha256: await computeFileSha256(file.filePath) };
  return uploads.run(keyOf(upload), async () => {
    const unfinished = unfinishedAssets()[keyOf(upload)];
    const isResumed = typeof unfinished === 'string' && (await completeIfThere(upload, unfinished));
    const outcome = isResumed ? 'uploaded' : await sendWithCatalogRetry(upload);
    noteUnfinished(upload, undefined);
    return outcome;
  });
}

/** Answers false when the asset never came to be, or the user has deleted it. */
async function completeIfThere({ host, filePath }: Upload, asset: string): Promise<boolean> {
  try {
    await uploadMasterFile(host, asset, filePath);
    return true;
  } catch (error) {
    if (hasStatus(error, NOT_FOUND)) return false;
    throw error;
  }
}

async function sendWithCatalogRetry(upload: Upload): Promise<Outcome> {
  const { host, destination, filePath } = upload;
  const assetId = randomUUID().replaceAll('-', '');
  const { asset, state } = await createAsset(upload, assetId).catch(async (error) => {
    if (!hasStatus(error, NOT_FOUND)) throw error;
    destination.catalogId = await getCatalogId(host);
    return createAsset(upload, assetId);
  });
  if (state === 'held already') return 'skipped';
  if (state === 'uncertain') return (await completeIfThere(upload, asset)) ? 'uploaded' : 'skipped';
  await uploadMasterFile(host, asset, filePath);
  return 'uploaded';
}

/** `uncertain`: the catalog holds the file, but perhaps only through an attempt of ours whose reply was lost. */
async function createAsset(
  upload: Upload,
  assetId: string,
): Promise<{ asset: string; state: 'created' | 'held already' | 'uncertain' }> {
  const asset = `/v2/catalogs/${encodeURIComponent(upload.destination.catalogId)}/assets/${assetId}`;
  const headers = { 'Content-Type': 'application/json', 'If-None-Match': upload.sha256 };
  const body = JSON.stringify(await describeAsset(upload));
  let attempts = 0;
  noteUnfinished(upload, asset);
  try {
    await lrFetch(upload.host, asset, () => {
      attempts++;
      return { method: 'PUT', headers, body };
    });
    return { asset, state: 'created' };
  } catch (error) {
    if (!hasStatus(error, ALREADY_HELD)) throw error;
    return { asset, state: attempts > 1 ? 'uncertain' : 'held already' };
  }
}

async function describeAsset({ host, destination, apiKey, filePath, mtime }: Upload) {
  const importSource = {
    fileName: path.basename(filePath),
    importedOnDevice: apiKey,
    importedBy: destination.accountId,
    importTimestamp: new Date(host.now()).toISOString(),
  };
  return { subtype: 'image', payload: { captureDate: await getCaptureDate(filePath, mtime), importSource } };
}

const keyOf = ({ destination, sha256 }: Upload) => `${destination.accountId} ${sha256}`;

const unfinishedAssets = () => asObject(readJsonSetting(UNFINISHED_ASSETS)) ?? {};

function noteUnfinished(upload: Upload, asset: string | undefined): void {
  setSetting(UNFINISHED_ASSETS, JSON.stringify({ ...unfinishedAssets(), [keyOf(upload)]: asset }));
}
