import { uniq, without } from 'es-toolkit';
import { messageOf } from '../../../common/base/errors.ts';
import { parseJson } from '../../../common/base/json.ts';
import { isNefPath } from '../../../common/decoding/fileKinds.ts';
import { GEOMETRY_AUTO_OFF } from '../../../common/edit/auto/autoGeometry.ts';
import {
  COPY_PARAMETER_KEYS,
  type CopyParameterKey,
  type EditClipboard,
} from '../../../common/edit/clipboard.ts';
import { GEOMETRY_SLIDER_KEYS } from '../../../common/edit/editParams.ts';
import { showAlert } from '../../dialogs/index.ts';
import { applyClipboardToFiles, storedPreference } from '../../edit/index.ts';
import { useFileStore } from '../../state/index.ts';
import { commit } from '../session/commit.ts';
import { type EditorState, useEditor } from '../session/editorStore.ts';
import { displaySizeOf, filePathOf, isDevelopedAsHlg, isLoaded, sourcePathOf } from '../session/selectors.ts';
import { clipboardOf, withPasted } from './editClipboard.ts';

/** What was ticked at the last copy; everything at first. */
export const storedCopyKeys = storedPreference<readonly CopyParameterKey[]>(
  'kivoma-copy-keys',
  (text) => {
    const stored = parseJson(text);
    return COPY_PARAMETER_KEYS.filter((key) => !Array.isArray(stored) || stored.includes(key));
  },
  JSON.stringify,
);

/** A white balance that the still doesn't have is left out. Answers whether anything was copied. */
export async function copyEditSettings(ticked: readonly CopyParameterKey[]): Promise<boolean> {
  const state = useEditor.getState();
  const kelvin = ticked.includes('fixedKelvin') ? await kelvinOf(state) : 0;
  if (state.still?.signal.aborted) return false;
  const keys = kelvin > 0 ? ticked : without(ticked, 'fixedKelvin');
  if (keys.length === 0) {
    await showAlert({ text: (t) => t('edit.fixedKelvinUnavailable') });
    return false;
  }
  storedCopyKeys.write(ticked);
  useFileStore.getState().setEditClipboard(clipboardOf(state.edit, displaySizeOf(state), keys, kelvin));
  return true;
}

/** The fixed white balance, else the camera's; 0 when neither is known. */
async function kelvinOf(state: EditorState): Promise<number> {
  const { fixedKelvin } = state.edit.params;
  const path = sourcePathOf(state);
  if (fixedKelvin > 0 || !isNefPath(path)) return fixedKelvin;
  return (await window.vexaAPI.exportNikonAsShotInfo(path))?.asShotKelvin ?? 0;
}

/**
 * Pastes settings into stills. In the open still, this is one step to undo. For all others it changes the stored edits,
 * also for one that is still being loaded: the editor takes over what is stored.
 */
export async function applyEditClipboardToTargets(
  clip: EditClipboard,
  targets: readonly string[],
): Promise<void> {
  const state = useEditor.getState();
  const paths = uniq(targets);
  const filePaths = isLoaded(state) ? without(paths, filePathOf(state)) : paths;
  if (filePaths.length < paths.length) applyEditClipboard(clip);

  let done = paths.length - filePaths.length;
  const afterSave = (filePath: string) => {
    useFileStore.getState().addEditedFilePath(filePath);
    done++;
  };
  try {
    await applyClipboardToFiles({ clip, filePaths, deletePreview: true, afterSave });
  } catch (error) {
    const values = { done, count: paths.length, error: messageOf(error) };
    await showAlert({ text: (t) => t('file.pasteStopped', values) });
  }
}

function applyEditClipboard(clip: EditClipboard): void {
  const state = useEditor.getState();
  const target = {
    sourcePath: sourcePathOf(state),
    isHlg: isDevelopedAsHlg(state),
    size: displaySizeOf(state),
  };
  commit((edit) => withPasted(edit, clip, target), 'action');
  // The plot may show a channel that the pasted curve doesn't bend.
  if (useEditor.getState().edit.toneCurveChannels !== state.edit.toneCurveChannels)
    useEditor.setState({ toneCurveActiveChannel: 'master' });
  if (GEOMETRY_SLIDER_KEYS.some((key) => clip.keys.includes(key)))
    useEditor.setState({ geometryAuto: GEOMETRY_AUTO_OFF });
}
