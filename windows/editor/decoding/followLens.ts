/** Connects the lens tracker with the editor's store. */
import { combineDisposers } from '../../../common/base/combineDisposers.ts';
import { createLensTracker, type LensSubject, type LensTracker, lensSourceOf } from '../../edit/index.ts';
import { type EditorState, useEditor, watchEditor } from '../session/editorStore.ts';
import { engineOf, isLoaded, isPreviewFinal, sourcePathOf } from '../session/selectors.ts';

let tracker: LensTracker | undefined;

/** Returns its cleanup. */
export function followLens(): () => void {
  const own = createLensTracker();
  tracker = own;
  return combineDisposers([
    () => own.update(null),
    own.decision.subscribe((lens) => useEditor.setState({ lens })),
    watchEditor(
      (state) => [
        isLoaded(state),
        lensEngineOf(state),
        state.edit,
        state.metadata,
        state.loadedPicture,
        state.lensSourcePreference,
      ],
      (state) => own.update(lensSubjectOf(state)),
    ),
  ]);
}

export const probeLensAgain = () => tracker?.probeAgain();

/** Where no decode will come, there is no correction to offer or to wait for. */
const lensEngineOf = (state: EditorState) => (isPreviewFinal(state) ? 'jpg' : engineOf(state));

/** The lens is looked up while the decode is on its way to the surface, so that both are often there together. */
function lensSubjectOf(state: EditorState): LensSubject | null {
  if (!isLoaded(state)) return null;
  const { edit, metadata, loadedPicture } = state;
  return {
    sourcePath: sourcePathOf(state),
    engine: lensEngineOf(state),
    choices: edit,
    metadata,
    source: loadedPicture && lensSourceOf(loadedPicture),
    looks: [edit.pictureControl],
    sourcePreference: state.lensSourcePreference,
  };
}
