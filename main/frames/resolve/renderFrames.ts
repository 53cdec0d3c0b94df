// Has DaVinci Resolve render frames as 16-bit TIFF files, which a window then makes into stills.
import path from 'node:path';
import { isPositiveNumber } from '../../../common/base/numbers.ts';
import type {
  DaVinciCurrentFrame,
  DaVinciExtractRequest,
  DaVinciFrames,
  DaVinciScriptResult,
  ExtractedFrameRecord,
} from '../../../common/video/frameExtraction.ts';
import { getCurrentMainMessages } from '../../i18n/index.ts';
import { findTiffFiles, renderIntoNewFolder } from './renderedTiffs.ts';
import { type ResolveScript, runScript } from './runScript.ts';
import currentFrame from './scripts/currentFrame.py?raw';
import renderFrames from './scripts/renderFrames.py?raw';
import rendering from './scripts/rendering.py?raw';

const RENDER_FRAMES: ResolveScript = {
  fileName: 'kivoma_davinci_extract.py',
  source: `${rendering}\n\n${renderFrames}`,
  explainsFailures: true,
};
const CURRENT_FRAME: ResolveScript = {
  fileName: 'kivoma_davinci_curframe.py',
  source: `${rendering}\n\n${currentFrame}`,
};

type RenderedFrames = { totalFrames: number; frames: ExtractedFrameRecord[] };

/** The frames come in the order of the clip. */
export async function extractFrames(
  request: DaVinciExtractRequest,
  report: (text: string) => void,
): Promise<DaVinciScriptResult<DaVinciFrames & RenderedFrames>> {
  const { davinci, ffmpeg, frameExtract } = getCurrentMainMessages();
  report(frameExtract.davinciExporting);
  const problem = problemOf(request);
  if (problem) return { success: false, error: problem };
  const texts = {
    ...davinci,
    noFrames: ffmpeg.noFrames,
    noTimelineNamed: davinci.noTimelineInProject({ projectName: '__PROJECT__' }),
  };

  return renderIntoNewFolder<DaVinciFrames & RenderedFrames>(async (outputDir) => {
    report(davinci.sendingRenderRequest);
    const answer = await runScript<RenderedFrames>(RENDER_FRAMES, { ...request, outputDir }, texts);
    if (!answer.success) return answer;

    const frames = pairWithFiles(answer.frames, await findTiffFiles(outputDir));
    const counts = { expected: answer.totalFrames, found: frames.length };
    if (counts.found === 0 || counts.found !== counts.expected)
      return { success: false, error: frameExtract.tiffOutputMismatch(counts) };
    const outputFiles = frames.map(({ imagePath }) => imagePath);
    return { success: true, totalFrames: frames.length, outputFiles, frames, temporaryDir: outputDir };
  });
}

function problemOf({ fps, intervalSec, durationSec, ranges }: DaVinciExtractRequest): string | undefined {
  const { davinci, ffmpeg } = getCurrentMainMessages();
  if (!isPositiveNumber(fps)) return davinci.invalidFrameRate;
  if (!isPositiveNumber(intervalSec)) return davinci.invalidInterval;
  if (!isPositiveNumber(durationSec)) return davinci.invalidDuration;
  if (!ranges.flatMap(({ startSec, endSec }) => [startSec, endSec]).every(Number.isFinite))
    return ffmpeg.noFrames;
  return undefined;
}

/**
 * Finds the file of each record by the number in its name: Resolve adds to the names that it is given, and may make
 * folders.
 */
function pairWithFiles(records: ExtractedFrameRecord[], files: string[]): ExtractedFrameRecord[] {
  const recordOfFrame = new Map(records.map((record) => [record.sourceFrame, record]));
  return files.flatMap((imagePath) => {
    const record = recordOfFrame.get(Number(/kivoframe_(\d{10})/.exec(path.basename(imagePath))?.[1]));
    return record ? [{ ...record, imagePath }] : [];
  });
}

/** The frame under the playhead of the open timeline. */
export const extractCurrentFrame = () =>
  renderIntoNewFolder<DaVinciCurrentFrame>(async (outputDir) => {
    const answer = await runScript<Pick<DaVinciCurrentFrame, 'timecode' | 'frame'>>(CURRENT_FRAME, {
      outputDir,
    });
    if (!answer.success) return answer;

    const [imagePath] = await findTiffFiles(outputDir);
    if (!imagePath)
      return { success: false, error: getCurrentMainMessages().frameExtract.tiffOutputNotFound };
    const frames = [{ ...answer.frame, imagePath }];
    return { ...answer, outputFiles: [imagePath], frames, temporaryDir: outputDir };
  });
