// Makes what DaVinci Resolve has rendered into stills, through the ordinary export.
import type { ExportSettings } from '../../../common/export/exportSettings.ts';
import { buildDaVinciFrameMetadata } from '../../../common/video/clipMetadata.ts';
import type {
  DaVinciFrames,
  DaVinciScriptResult,
  ExtractedFrameRecord,
} from '../../../common/video/frameExtraction.ts';
import { exportKvr16StillWithSettings } from '../../export/index.ts';
import type { Translate } from '../../i18n/index.ts';
import { withPixels } from '../../platform/index.ts';
import { buildDaVinciFrameBaseName } from '../extractRequests.ts';
import type { Clip } from '../useClip.ts';

interface Batch {
  clip: Clip;
  settings: ExportSettings;
  /** The export run, which keeps the user's answers about existing files. */
  runId: number;
  report: (text: string) => void;
  t: Translate;
}

/** Answers how many stills were saved. The first failure ends it; the rendered files are removed either way. */
export async function exportExtractedFrames(
  rendered: DaVinciScriptResult<DaVinciFrames>,
  batch: Batch,
): Promise<number> {
  const { report, t } = batch;
  if (!rendered.success) throw new Error(rendered.error || t('davinci.extractFailed'));
  const { frames, temporaryDir } = rendered;
  if (!temporaryDir || frames.length === 0) throw new Error(t('davinci.noTempTiff'));

  let saved = 0;
  try {
    for (const [index, frame] of frames.entries()) {
      report(t('davinci.converting', { current: index + 1, total: frames.length }));
      const { result } = await exportFrame(frame, batch);
      if (result === 'cancelled') throw new Error(t('davinci.cancelled'));
      if (result === 'done') saved++;
    }
    return saved;
  } finally {
    const cleanup = await window.vexaAPI.cleanupDavinciFrameTemp(temporaryDir);
    if (!cleanup.ok) console.warn('[davinci-extract] Temporary cleanup failed:', cleanup.error);
  }
}

async function exportFrame(frame: ExtractedFrameRecord, { clip, settings, runId, t }: Batch) {
  const decoded = await withPixels(window.vexaAPI.decodeDavinciFrameTiff(frame.imagePath));
  if (!decoded.ok) throw new Error(decoded.error || t('davinci.tiffReadFailed', { path: frame.imagePath }));
  const { width, height, pixelData } = decoded;
  const still = {
    originalPath: clip.file.filePath,
    outputBaseName: buildDaVinciFrameBaseName(clip.file.fileName, frame.sourceFrame),
    metadataOverride: buildDaVinciFrameMetadata(clip.fileMeta, frame.sourceTimeSec),
  };
  return exportKvr16StillWithSettings({ ...still, width, height, pixelData }, settings, runId);
}
