import type { DecodeOrder } from '../../../common/decoding/rawDecoding.ts';
import { normalizeRawSettings, type RawSettings } from '../../../common/decoding/rawSettings.ts';
import { buildAppleRawDecodeOptionsFromUi } from '../../../common/edit/appleRaw.ts';
import { type Edit, librawOptionsOf } from '../../../common/edit/edit.ts';
import { fixedKelvinOf } from '../../../common/edit/editParams.ts';
import { type EditEngine, engineOffersOf, resolveEditMode } from '../../../common/edit/engine.ts';

/** All that decides which pixels a still is decoded to. */
export interface DecodeRequest {
  /** For an edit variant, the path of its file. */
  sourcePath: string;
  engine: EditEngine;
  edit: Edit;
  rawSettings: RawSettings;
}

/** For a stored edit whose still is not open. */
export async function requestOfStoredEdit(sourcePath: string, edit: Edit) {
  const { vexaAPI } = window;
  const [storedSettings, installed] = await Promise.all([
    vexaAPI.rawGetSettings(),
    vexaAPI.editmodeInstalledEngines(),
  ]);
  const rawSettings = normalizeRawSettings(storedSettings);
  const offers = engineOffersOf(installed);
  const engine = resolveEditMode(edit, { sourcePath, rawSettings, offers });
  return { request: { sourcePath, engine, edit, rawSettings }, offers };
}

/** What the main process is asked for. Null for the engine `jpg`, which decodes nothing. */
export function decodeOrderOf({ sourcePath, engine, edit, rawSettings }: DecodeRequest): DecodeOrder | null {
  const filePath = sourcePath;
  switch (engine) {
    case 'nikon-sdk':
      return { filePath, engine, options: nikonOptionsOf(edit) };
    case 'libraw': {
      const { librawAutoEvEnabled } = edit;
      return { filePath, engine, options: { ...librawOptionsOf(edit, rawSettings), librawAutoEvEnabled } };
    }
    case 'apple-raw':
      return { filePath, engine, options: buildAppleRawDecodeOptionsFromUi(edit) };
    case 'heif-native':
      return { filePath, engine };
    case 'jpg':
      return null;
  }
}

function nikonOptionsOf({ pictureControl, activeDLighting, sdkNoiseReduction, pcApplyLevel, params }: Edit) {
  return {
    pictureControl,
    activeDLighting,
    sdkNoiseReduction,
    ...(pcApplyLevel !== null && { pcApplyLevel }),
    fixedKelvin: fixedKelvinOf(params),
  };
}

/** Equal for requests that give the same pixels. The switch of the camera match changes none. */
export const decodeKeyOf = (request: DecodeRequest): string =>
  JSON.stringify(decodeOrderOf({ ...request, edit: { ...request.edit, librawAutoEvEnabled: null } }));
