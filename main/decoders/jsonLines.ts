import { parseRecordJson, type UnknownRecord } from '../../common/base/json.ts';

/** Helper programs end their output with their answer. Other lines may be a library's own chatter. */
export function lastJsonLine(output: Buffer): UnknownRecord | null {
  return output.toString().split('\n').map(parseRecordJson).findLast(Boolean) ?? null;
}
