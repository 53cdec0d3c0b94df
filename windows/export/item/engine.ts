import { isNefPath, isSupportedEditModeRawPath } from '../../../common/decoding/fileKinds.ts';
import {
  type EditEngine,
  type EngineChoice,
  type EngineContext,
  rawEnginesFor,
  resolveEditMode,
} from '../../../common/edit/engine.ts';

/** The editor's engine, except that a NEF keeps the RAW engine of its edit when developing is switched off. */
export function resolveQueuedExportEditMode(choice: EngineChoice, context: EngineContext): EditEngine {
  const { sourcePath, rawSettings } = context;
  const keepsEngine =
    isNefPath(sourcePath) && rawEnginesFor(sourcePath).some((each) => each === choice.engine);
  return resolveEditMode(
    choice,
    keepsEngine ? { ...context, rawSettings: { ...rawSettings, developModeEnabled: true } } : context,
  );
}

/** A RAW file is exported from its RAW data, also when it was edited on its embedded JPEG. */
export function decodingEngineOf(editMode: EditEngine, { sourcePath, offers }: EngineContext): EditEngine {
  if (editMode !== 'jpg' || !isSupportedEditModeRawPath(sourcePath)) return editMode;
  return isNefPath(sourcePath) && offers.nikonSdk ? 'nikon-sdk' : 'libraw';
}
