/*
 * Puts the main window together and covers its start with a splash. Once the library is loaded,
 * the window is rendered behind the splash, and a timer takes the splash away shortly after. The
 * window's content comes from other modules, with the file store deciding which side panels are
 * there.
 */
import { useDeferredValue, useEffect, useState } from 'react';
import { CustomTagPaletteHost, GpxImport, TimeEdit, Trash } from '../curation/index.ts';
import { ExportDialog } from '../export/index.ts';
import { DaVinciExtractModal, FrameExtractModal } from '../frames/index.ts';
import { FileGrid, FilterBar } from '../grid/index.ts';
import { ImportDialogs } from '../import/index.ts';
import { SettingsDialogs } from '../settings/index.ts';
import { inBackground, useFileStore, useLibrary } from '../state/index.ts';
import { StillPreview } from '../viewer/index.ts';
import { DetailsPanel } from './DetailsPanel.tsx';
import { MetaPanel, ScanRecoveryBanner, StatusBar } from './details/index.ts';
import { chooseFolders, FolderPanel } from './folders/index.ts';
import { Splash } from './Splash.tsx';
import { Toolbar } from './Toolbar.tsx';
import { UpdateNotice } from './UpdateNotice.tsx';
import { useMainWindow } from './useMainWindow.ts';
import { WindowFrame } from './WindowFrame.tsx';
import { WorkspaceManager } from './workspaces/index.ts';

/** The grid gets this long to draw its first pictures before it is shown. */
const SPLASH_DISMISS_GRACE_MS = 250;

export function App() {
  // False at first: only the splash is drawn then, and the timer waits too.
  const isLoaded = useLibrary();
  // Called first, so that the splash's timer runs while the rest of the window starts.
  const isSplashGone = useSplashGone(isLoaded);
  useMainWindow(isLoaded);
  // Drawn at low priority, so that the splash in front of it keeps moving.
  const showsWindow = useDeferredValue(isLoaded);
  return (
    <>
      {showsWindow && <Window />}
      {!isSplashGone && <Splash />}
    </>
  );
}

/**
 * The viewer and the dialogs sit beside the frame and are mounted with it. They get no props, so
 * each decides for itself when to show something.
 */
function Window() {
  const showsFolders = useFileStore(({ showFolderPanel }) => showFolderPanel);
  const showsDetails = useFileStore(({ showMetaPanel }) => showMetaPanel);
  // Compared inside the selector, so going from one picture to the next doesn't render the whole
  // window again.
  const isViewerOpen = useFileStore(({ stillPreviewPath }) => stillPreviewPath !== null);
  return (
    <>
      <WindowFrame
        isCovered={isViewerOpen}
        toolbar={<Toolbar />}
        filterBar={<FilterBar />}
        folderPanel={showsFolders && <FolderPanel />}
        detailsPanel={
          showsDetails && (
            <DetailsPanel>
              <MetaPanel />
            </DetailsPanel>
          )
        }
        notice={
          <>
            <ScanRecoveryBanner />
            <UpdateNotice />
          </>
        }
        statusBar={<StatusBar />}
      >
        <FileGrid onAddFolder={showsFolders ? undefined : addFolder} />
      </WindowFrame>
      <StillPreview />
      <WorkspaceManager />
      <CustomTagPaletteHost />
      <GpxImport />
      <TimeEdit />
      <ImportDialogs />
      <ExportDialog />
      <FrameExtractModal />
      <DaVinciExtractModal />
      <Trash />
      <SettingsDialogs />
    </>
  );
}

/**
 * The grid gets this only while the folder panel is hidden. Defined outside the component, it
 * stays the same function from render to render.
 */
const addFolder = () => inBackground(chooseFolders());

/**
 * Turns true 250 ms after isLoaded does, and nothing turns it back, so the splash never returns
 * while the component is mounted.
 */
function useSplashGone(isLoaded: boolean): boolean {
  const [isGone, setIsGone] = useState(false);
  useEffect(() => {
    // Without a timer there is nothing to clean up; the effect runs again when isLoaded changes.
    if (!isLoaded) return;
    const timer = setTimeout(() => {
      setIsGone(true);
      // Does nothing where no such global function is defined.
      globalThis.__kivoPerfLog?.('splash-dismiss');
    }, SPLASH_DISMISS_GRACE_MS);
    // Stops the timer if the component goes away first.
    return () => clearTimeout(timer);
  }, [isLoaded]);
  return isGone;
}
