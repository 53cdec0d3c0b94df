/*
 * Plans the development of a RAW file without starting it: the answer holds a cache key, a
 * function that decodes, and one that turns the developer's report into details. Stored settings,
 * overlaid with those of the request, steer both the decoding and the key. The camera match is
 * looked up last, because its key depends on the crop in the report.
 */
import { isSupportedEditModeRawPath } from '../../../common/decoding/fileKinds.ts';
import type {
  Raw16Decode,
  RawDeveloperDecode,
  RawDeveloperOptions,
} from '../../../common/decoding/rawDecoding.ts';
import { rawSettingsRecord } from '../../../common/decoding/rawSettings.ts';
import { isReframedByCamera } from '../../../common/edit/cameraCrop.ts';
import type { PlannedDecode } from '../decode.ts';
import { modificationTimeOf } from '../files.ts';
import { readCameraMatch, readRawSettings } from '../storedSettings.ts';
import { decodeRawToKvr16 } from './decodeRawToKvr16.ts';
import { normalizeDeveloperReport } from './report.ts';

export async function planDevelopment(
  filePath: string,
  overrides?: RawDeveloperOptions,
): PlannedDecode<Omit<RawDeveloperDecode, keyof Raw16Decode>> {
  if (!isSupportedEditModeRawPath(filePath))
    return { ok: false, error: 'unsupported RAW extension for raw-dev helper' };
  const settings = { ...readRawSettings(), ...rawSettingsRecord.parsePatch(overrides) };
  // Names the four settings that reach the developer. librawAutoEvEnabled stays out, since it only
  // decides below whether a match is read.
  const modeKey = [
    `demosaic=${settings.librawBayerDemosaic}`,
    `xtrans=${settings.librawXtransPasses}`,
    `fbdd=${settings.librawFbddNr}`,
    `highlight=${settings.librawHighlightMode}`,
  ].join(',');
  const mtimeMs = await modificationTimeOf(filePath);
  return {
    ok: true,
    key: { filePath, mtimeMs, variant: `libraw:${modeKey}` },
    run: (signal) => decodeRawToKvr16(filePath, settings, signal),
    detailsOf: ({ extras }) => {
      const report = normalizeDeveloperReport(extras);
      // The tag makes void what was measured on the whole sensor of a photo that the camera has reframed.
      const tag = isReframedByCamera(report.cameraCrop) ? ';kept-part' : '';
      // A file time of 1234.6 and a reframed photo give "1235;demosaic=…;kept-part".
      const cameraMatchKey = `${Math.round(mtimeMs)};${modeKey}${tag}`;
      return {
        ...report,
        cameraMatch: settings.librawAutoEvEnabled ? readCameraMatch(filePath, cameraMatchKey) : null,
        cameraMatchKey,
      };
    },
  };
}
