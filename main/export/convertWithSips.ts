/*
 * Has the sips program write a HEIF or TIFF file into a temporary folder, then passes its bytes
 * through withOriginalLensData to saveExport. The conversion runs inside the callback, so a failed
 * run throws there and hands over no data.
 */
import { readFile } from 'node:fs/promises';
import path from 'node:path';
import type { ExportSaveResult, SipsConversionRequest } from '../../common/export/exportFile.ts';
import { inTemporaryFolder, runHelper } from '../programs/index.ts';
import { type ExportHost, HEIF_NEEDS_MACOS, isMac } from './exportHost.ts';
import { withOriginalLensData } from './lensData.ts';
import { removeTemporaryExport } from './photosApp.ts';
import { saveExport } from './saveExport.ts';

const TIMEOUT_MS = 60_000;

/** Converts a picture with the image tool of macOS. A temporary export that served as its source is removed. */
export async function convertWithSips(
  host: ExportHost,
  request: SipsConversionRequest,
): Promise<ExportSaveResult> {
  const { srcPath, savePath, originalPath, format } = request;
  if (format === 'heif' && !isMac(host)) return { ok: false, error: HEIF_NEEDS_MACOS };
  const result = await saveExport(host, request, async () => ({
    ok: true,
    data: await withOriginalLensData(await convert(host, request), savePath, originalPath),
  }));
  // After an error the source stays. It also stays where it is the target itself, since removing
  // it would delete the export just saved. Resolving first makes /a/../b.tif and /b.tif compare as
  // equal.
  if (!('error' in result) && path.resolve(srcPath) !== path.resolve(savePath))
    await removeTemporaryExport(srcPath);
  return result;
}

function convert(host: ExportHost, { srcPath, format, quality }: SipsConversionRequest): Promise<Buffer> {
  const kind = format === 'heif' ? 'heic' : 'tiff';
  // A quality of 0.92 becomes the option value 92. The check against null lets a quality of 0
  // through, and a TIFF gets no such option.
  const options =
    format === 'heif' && quality != null ? ['-s', 'formatOptions', String(Math.round(quality * 100))] : [];
  return inTemporaryFolder('kivo-export-', async (folder) => {
    const output = path.join(folder, `export.${kind}`);
    const args = ['-s', 'format', kind, ...options, path.resolve(srcPath), '--out', output];
    const run = await runHelper(path.join(host.systemProgramFolder, 'sips'), args, { timeoutMs: TIMEOUT_MS });
    if (!run.ok) throw new Error(run.error);
    return readFile(output);
  });
}
