// Hands clips to the project that is open in DaVinci Resolve.

import { isPositiveNumber } from '../../../common/base/numbers.ts';
import type {
  ClipForDaVinci,
  DaVinciPlace,
  DaVinciScriptResult,
  DaVinciTimeline,
} from '../../../common/video/frameExtraction.ts';
import { getCurrentMainMessages, getMainMessages } from '../../i18n/index.ts';
import { runScript } from './runScript.ts';
import sendClip from './scripts/sendClip.py?raw';
import sendFiles from './scripts/sendFiles.py?raw';
import timelineInfo from './scripts/timelineInfo.py?raw';

/** Puts the clips into a new timeline, in this order. Failures are told in English. */
export const sendToDaVinci = (files: readonly ClipForDaVinci[]) =>
  runScript<{ imported: number; lutApplied: number }>(
    { fileName: 'kivoma_davinci_send.py', source: sendFiles, explainsFailures: true },
    { files },
    { ...getMainMessages('en').davinci, scriptingApiNotFound: 'DaVinci Resolve Scripting API load failed' },
  );

export const getDaVinciTimelineInfo = () =>
  runScript<DaVinciTimeline>({ fileName: 'kivoma_davinci_info.py', source: timelineInfo }, {});

/** Opens one clip for grading. The project takes on the clip's size and frame rate. */
export async function sendClipToDaVinci(
  clipPath: string,
  fps: number,
  lutPath?: string,
): Promise<DaVinciScriptResult<DaVinciPlace>> {
  if (!isPositiveNumber(fps))
    return { success: false, error: getCurrentMainMessages().davinci.invalidFrameRate };
  return runScript({ fileName: 'kivoma_davinci_send.py', source: sendClip }, { clipPath, fps, lutPath });
}
