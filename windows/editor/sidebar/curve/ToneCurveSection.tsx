/*
 * Connects the tone curve editor to the editor store. Changed curves go through `commit` into the
 * edit, whereas the active channel is set directly on the store, as it lies outside the edit.
 */
import { pick } from 'es-toolkit';
import { useShallow } from 'zustand/react/shallow';
import { useI18n } from '../../../i18n/index.ts';
import { commit } from '../../session/commit.ts';
import { useEditor } from '../../session/editorStore.ts';
import { filePathOf } from '../../session/selectors.ts';
import { StoredSection } from '../StoredSection.tsx';
import { ToneCurveEditor } from './ToneCurveEditor.tsx';

export function ToneCurveSection() {
  const { t } = useI18n();
  // `pick` returns a new object each time, so its two fields are compared instead; a change
  // elsewhere in the edit then doesn't draw the editor again.
  const curves = useEditor(useShallow(({ edit }) => pick(edit, ['toneCurveEnabled', 'toneCurveChannels'])));
  const activeChannel = useEditor((state) => state.toneCurveActiveChannel);
  const path = useEditor(filePathOf);
  const hist = useEditor((state) => state.histogram);
  return (
    <StoredSection name="toneCurve" title={t('edit.toneCurve')}>
      <ToneCurveEditor
        // A point that is being dragged must not be dragged on in the next still.
        key={path}
        curves={curves}
        activeChannel={activeChannel}
        hist={hist}
        onChange={(changed) => commit(changed)}
        onChangeActiveChannel={(toneCurveActiveChannel) => useEditor.setState({ toneCurveActiveChannel })}
      />
    </StoredSection>
  );
}
