/*
 * Plans a raw16 decode of a NEF: `planNikonDecode` gathers the options, a key that identifies the
 * result and the function that renders it, while `decode` carries the plan out. The work in `run`
 * starts only when it is called, so a plan whose key is already known costs no render.
 */
import type { Outcome } from '../../../common/base/outcome.ts';
import type { NikonDecodeOptions, Raw16Decode } from '../../../common/decoding/rawDecoding.ts';
import { decode, decodedFrom, type PlannedDecode } from '../decode.ts';
import { modificationTimeOf } from '../files.ts';
import { detectNikonHLG } from './hlg.ts';
import { decodeViaNikonSDK } from './render.ts';
import { NIKON_RAW16_OUTPUT_DEVICE_PROFILE, nikonRenderOptionsOf } from './renderOptions.ts';

export async function planNikonDecode(
  filePath: string,
  choices: NikonDecodeOptions = {},
): PlannedDecode<object> {
  const [mtimeMs, isHLG] = await Promise.all([modificationTimeOf(filePath), detectNikonHLG(filePath)]);
  // An HLG capture gets no output device profile, which also leaves the flag out of the helper's
  // command line.
  const options = {
    ...nikonRenderOptionsOf(choices),
    outputDeviceProfile: isHLG ? undefined : NIKON_RAW16_OUTPUT_DEVICE_PROFILE,
  };
  // The modification time in the key keeps a changed file from being answered with its older
  // decode. Defaults are spelled out as "asshot", so that an omitted choice and an explicit one
  // share a result.
  return {
    ok: true,
    key: {
      filePath,
      mtimeMs,
      pictureControl: options.pc ?? 'asshot',
      activeDLighting: options.adl,
      sdkNoiseReduction: choices.sdkNoiseReduction || 'asshot',
      pcApplyLevel: options.pcApplyLevel,
      outputDeviceProfile: options.outputDeviceProfile,
      fixedKelvin: options.kelvin,
    },
    async run(signal, isUrgent) {
      // With `reportErrors`, a failed render throws the helper's message, which leaves null for a
      // helper that did not run.
      const raw16 = { ...options, format: 'raw16', reportErrors: true } as const;
      const base = await decodeViaNikonSDK(filePath, raw16, { signal, isUrgent });
      if (!base) return { ok: false, error: 'SDK raw16 decode returned null' };
      return decodedFrom(base, { isHLG }, 'Invalid raw16 payload from SDK helper');
    },
    detailsOf: () => ({}),
  };
}

/** For work that no newer request may end, such as an export. It shares the editor's decodes and their cache. */
export async function decodeNikonRaw16(
  filePath: string,
  choices?: NikonDecodeOptions,
): Promise<Outcome<Raw16Decode>> {
  return decode(await planNikonDecode(filePath, choices), 'waited-for');
}
