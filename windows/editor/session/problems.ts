import type { LabelKey } from '../../i18n/index.ts';
import type { EditorState } from './editorStore.ts';
import { canShowDecodes, engineOf } from './selectors.ts';

/** What the user must know about what they see, the gravest first. Null while all is as it should be. */
export function pictureProblemOf(state: EditorState): LabelKey | null {
  const { gpu, decodeStatus } = state;
  if (gpu === 'none') return 'edit.problem.noGpu';
  if (gpu === 'lost') return 'edit.problem.gpuLost';
  if (state.status === 'unreadable') return 'edit.problem.unreadableEdit';
  if (state.hasPreviewFailed && !state.loadedPicture && decodeStatus !== 'decoding')
    return 'edit.problem.noPicture';
  if (state.fallbackEngine === 'jpg') return 'edit.problem.highEfficiency';
  if (decodeStatus === 'failed') return 'edit.problem.decodeFailed';
  return !canShowDecodes(state) && engineOf(state) !== 'jpg' ? 'edit.problem.weakGpu' : null;
}
