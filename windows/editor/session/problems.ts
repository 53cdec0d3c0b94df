import type { LabelKey } from '../../i18n/index.ts';
import type { EditorState } from './editorStore.ts';
import { canShowDecodes, engineOf } from './selectors.ts';

/** What the user must know about what they see, the gravest first. Null while all is as it should be. */
export function pictureProblemOf(state: EditorState): LabelKey | null {
  const { gpu, decodeStatus, isTooLarge } = state;
  const hasNoPicture = state.hasPreviewFailed && !state.loadedPicture && decodeStatus !== 'decoding';
  if (gpu === 'none') return 'edit.problem.noGpu';
  if (hasNoPicture && isTooLarge) return 'edit.problem.tooLarge';
  if (gpu === 'lost') return 'edit.problem.gpuLost';
  if (state.status === 'unreadable') return 'edit.problem.unreadableEdit';
  if (hasNoPicture) return 'edit.problem.noPicture';
  if (state.fallbackEngine === 'jpg') return 'edit.problem.highEfficiency';
  if (decodeStatus === 'failed')
    return isTooLarge ? 'edit.problem.decodeTooLarge' : 'edit.problem.decodeFailed';
  return !canShowDecodes(state) && engineOf(state) !== 'jpg' ? 'edit.problem.weakGpu' : null;
}
