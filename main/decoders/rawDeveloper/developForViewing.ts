import { asObject } from '../../../common/base/json.ts';
import type { Outcome } from '../../../common/base/outcome.ts';
import type { Rectangle } from '../../../common/base/rectangle.ts';
import type { Raw16Decode } from '../../../common/decoding/rawDecoding.ts';
import { DEFAULT_RAW_SETTINGS } from '../../../common/decoding/rawSettings.ts';
import { decode } from '../decode.ts';
import { decodeRawToKvr16 } from './decodeRawToKvr16.ts';
import { normalizeDeveloperReport } from './report.ts';

const LARGEST_THUMBNAIL = 1000;

/**
 * A quick development for a thumbnail or a preview, with a long edge of at least `longEdge` where the sensor has it.
 * It takes no place in the editor's cache.
 */
export function developForViewing(
  filePath: string,
  longEdge: number,
): Promise<Outcome<Raw16Decode & { hasGaps: boolean; cameraCrop: Rectangle | null }>> {
  const mode = {
    ...DEFAULT_RAW_SETTINGS,
    librawXtransPasses: 1 as const,
    acceptsGaps: true,
    longEdge: Number.isFinite(longEdge) ? longEdge : undefined,
  };
  return decode(
    {
      ok: true,
      key: { filePath, mtimeMs: 0, variant: `viewing:${longEdge}` },
      run: (signal) => decodeRawToKvr16(filePath, mode, signal),
      detailsOf: ({ extras }) => ({
        hasGaps: asObject(extras)?.hasGaps === true,
        cameraCrop: normalizeDeveloperReport(extras).cameraCrop,
      }),
    },
    longEdge > LARGEST_THUMBNAIL ? 'waited-for' : 'thumbnail',
  );
}
