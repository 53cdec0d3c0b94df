import { isDngPath } from '../../../../common/decoding/fileKinds.ts';
import { type EditorState, useEditor } from '../../session/editorStore.ts';
import { engineOf, sourcePathOf } from '../../session/selectors.ts';
import { LensPanel } from '../lens/LensPanel.tsx';
import { AppleRawPanel } from './AppleRawPanel.tsx';
import { CameraMatchPanel } from './CameraMatchPanel.tsx';
import { LibrawPanel } from './LibrawPanel.tsx';
import { NikonSdkPanel } from './NikonSdkPanel.tsx';

/** The RAW developer hands DNG files to the DNG SDK, which has no options. */
const isDevelopedAsDng = (state: EditorState) =>
  isDngPath(sourcePathOf(state)) || state.picture?.developer?.engine === 'dng-sdk';

/** The panels that apply to the engine in force. */
export function EnginePanels() {
  const engine = useEditor(engineOf);
  const isDng = useEditor(isDevelopedAsDng);
  return (
    <>
      <LensPanel />
      {engine === 'nikon-sdk' && <NikonSdkPanel />}
      {engine === 'apple-raw' && <AppleRawPanel />}
      {engine === 'libraw' && !isDng && <LibrawPanel />}
      {(engine === 'libraw' || engine === 'apple-raw') && <CameraMatchPanel />}
    </>
  );
}
