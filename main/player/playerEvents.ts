/*
 * Parses one line of JSON and passes it on by its event name, to the windows or to the caller's
 * callbacks. Fields are checked for their type first, so an event with a missing or wrong one does
 * nothing. A line with a debug text is logged and goes no further.
 */
import { isNumber, isString } from 'es-toolkit';
import { broadcastAll } from '../../bridge/main/index.ts';
import { parseRecordJson } from '../../common/base/json.ts';
import { handleFrameExifInjection } from './playerStills.ts';

interface Reactions {
  onClosed(): void;
  onStillWanted(): void;
}

/** Acts on a line that the player has printed. It may be any program: what makes no sense is passed over. */
export function followPlayerLine(line: string, { onClosed, onStillWanted }: Reactions): void {
  const told = parseRecordJson(line) ?? {};
  if (told.debug) {
    console.log('[VideoPlayer]', told.debug, told.args ?? '');
    return;
  }

  const { event, key, filePath, lutPath, currentTime, path, originalPath, fps } = told;
  if (event === 'closed') onClosed();
  if (event === 'key' && isString(key)) broadcastAll('onVideoPlayerKey', key);
  if (event === 'apply_file_lut' && isString(filePath) && isString(lutPath))
    broadcastAll('onVideoPlayerApplyFileLut', filePath, lutPath);
  if (event === 'extract_frame' && isString(filePath) && isNumber(currentTime)) {
    broadcastAll('onVideoPlayerExtractFrame', filePath, currentTime, isString(lutPath) ? lutPath : null);
    onStillWanted();
  }
  // Not awaited, as the call catches its own failures. A time or rate missing here becomes NaN,
  // which ends as frame 0.
  if (event === 'frame_extracted' && isString(path) && isString(originalPath))
    void handleFrameExifInjection(path, originalPath, Number(currentTime), Number(fps));
}
