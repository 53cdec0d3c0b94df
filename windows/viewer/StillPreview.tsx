import { type MouseEvent, useEffect, useLayoutEffect, useState } from 'react';
import { type AppearanceSurface, useAppearance } from '../appearance/index.ts';
import { listenForCommands } from '../commands/index.ts';
import { useFileStore } from '../state/index.ts';
import { ListFilmstrip, pickInFilmstrip } from '../still/index.ts';
import type { MenuAnchor } from '../ui/index.ts';
import { EditorHost, listenForEditorEvents } from './EditorHost.tsx';
import { followShownStill } from './loading/followShownStill.ts';
import { leaveRemovedStill } from './loading/leaveRemovedStill.ts';
import { ImageArea } from './picture/ImageArea.tsx';
import styles from './StillPreview.module.css';
import { InfoSidebar } from './sidebar/InfoSidebar.tsx';
import { TopBar } from './TopBar.tsx';
import { ViewerMenu } from './ViewerMenu.tsx';
import { allViewerCommands, showInViewer, viewerContext } from './viewerCommands.ts';
import { type ShownStill, useViewerStore } from './viewerStore.ts';

/** Always mounted. It covers the window below its top bar whenever the store names a still. */
export function StillPreview() {
  const still = useViewerStore((viewer) => viewer.still);
  const isEditing = useViewerStore((viewer) => viewer.isEditing);
  useEffect(followShownStill, []);
  useEffect(leaveRemovedStill, []);
  useEffect(listenForEditorEvents, []);
  useSurface(still ? (isEditing ? 'edit' : 'preview') : 'thumbnail');
  if (!still) return null;
  return (
    <div className={`still-preview-root ${styles.root}`}>
      <RestoresFocus />
      {isEditing ? <EditorHost still={still} /> : <Viewer still={still} />}
    </div>
  );
}

function useSurface(surface: AppearanceSurface): void {
  const { setActiveSurface } = useAppearance();
  useLayoutEffect(() => {
    setActiveSurface(surface);
    return () => setActiveSurface('thumbnail');
  }, [surface, setActiveSurface]);
}

/** What the viewer covers loses the focus, and gets it back afterwards. */
function RestoresFocus() {
  const [focused] = useState(() => document.activeElement);
  useEffect(
    () => () => {
      if (focused instanceof HTMLElement) focused.focus({ preventScroll: true });
    },
    [focused],
  );
  return null;
}

function Viewer({ still }: { still: ShownStill }) {
  const showsSidebar = useFileStore(({ showPreviewRightPanel }) => showPreviewRightPanel);
  const showsFilmstrip = useFileStore(({ showPreviewFilmstrip }) => showPreviewFilmstrip);
  const [menuAt, setMenuAt] = useState<MenuAnchor>();
  useLayoutEffect(
    () => listenForCommands({ scope: 'viewer', commands: allViewerCommands, getContext: viewerContext }),
    [],
  );

  const openMenu = (event: MouseEvent) => {
    event.preventDefault();
    setMenuAt({ x: event.clientX, y: event.clientY });
  };
  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it only opens the context menu. */}
      <div className={styles.row} onContextMenu={openMenu}>
        <div className={styles.stage}>
          <ImageArea still={still} />
          <TopBar still={still} />
        </div>
        {showsSidebar && <InfoSidebar still={still} />}
      </div>
      {showsFilmstrip && <ListFilmstrip currentPath={still.path} onPick={pick} />}
      <ViewerMenu at={menuAt} onClose={() => setMenuAt(undefined)} />
    </>
  );
}

function pick(path: string, event: MouseEvent): void {
  const file = pickInFilmstrip(path, event);
  if (file) showInViewer(file);
}
