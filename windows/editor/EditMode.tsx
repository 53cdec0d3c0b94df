import { useLayoutEffect } from 'react';
import { listenForCommands } from '../commands/index.ts';
import { useI18n } from '../i18n/index.ts';
import { useFileStore } from '../state/index.ts';
import type { EditModeProps } from '../still/index.ts';
import { allEditorCommands } from './commands/editorCommands.ts';
import { editorContext, setEditorHost } from './commands/editorContext.ts';
import { serveController } from './controller/serveController.ts';
import styles from './EditMode.module.css';
import { EditorDialogs } from './frame/EditorDialogs.tsx';
import { EditorFilmstrip } from './frame/EditorFilmstrip.tsx';
import { EditorMenu } from './frame/EditorMenu.tsx';
import { GuideLine } from './frame/GuideLine.tsx';
import { InfoPanel } from './frame/InfoPanel.tsx';
import { TopBar } from './frame/TopBar.tsx';
import { servePhones } from './remote/servePhones.ts';
import { dismissPlaceholder } from './session/actions.ts';
import { EditorSidebar } from './sidebar/EditorSidebar.tsx';
import { useEditorSession } from './useEditorSession.ts';
import { PictureNotice } from './view/PictureStatus.tsx';
import { PreviewArea } from './view/PreviewArea.tsx';

/** The editor's screen. It stays mounted while the user walks from still to still. */
export function EditMode(props: EditModeProps) {
  // Despite its name, the flag is for the panel on the left.
  const showsInfo = useFileStore(({ showEditRightPanel }) => showEditRightPanel);
  const showsFilmstrip = useFileStore(({ showEditFilmstrip }) => showEditFilmstrip);
  const { t } = useI18n();
  // Before the session, so that a knob's last turn is saved with the rest when the editor closes.
  useLayoutEffect(() => serveController(t), [t]);
  useEditorSession(props);
  useLayoutEffect(servePhones, []);
  useLayoutEffect(() => setEditorHost(props), [props]);
  useLayoutEffect(
    () => listenForCommands({ scope: 'editor', commands: allEditorCommands, getContext: editorContext }),
    [],
  );

  return (
    <div className={`edit-mode-root ${styles.root}`} onPointerDownCapture={dismissPlaceholder}>
      {showsInfo && <InfoPanel />}
      <TopBar />
      <PictureNotice />
      <PreviewArea />
      <GuideLine />
      <div className={styles.sidebar}>
        <EditorSidebar />
      </div>
      {showsFilmstrip && (
        <div className={styles.filmstrip}>
          <EditorFilmstrip path={props.filePath} />
        </div>
      )}
      <EditorMenu />
      <EditorDialogs />
    </div>
  );
}
