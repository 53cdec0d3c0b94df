import { useEffect } from 'react';
import { combineDisposers } from '../../common/base/combineDisposers.ts';
import { TitleBar, WorkspaceCycleButton } from '../browser/index.ts';
import { CustomTagPaletteHost, CustomTagPaletteToggle } from '../curation/index.ts';
import { openStacksAroundSelection } from '../grid/index.ts';
import { useI18n } from '../i18n/index.ts';
import { isRemoteEditWorkerWindow } from '../platform/index.ts';
import { useDisplayName, useFileStore, useLibrary } from '../state/index.ts';
import { StillPreview } from '../viewer/index.ts';
import { closeWhenEmpty, followPlayerKeys, forgetRemovedStill, saveLayoutChoices } from './ownWindow.ts';
import styles from './PreviewApp.module.css';

/** The second window: one still beside the main window, with a copy of the library of its own. */
export function PreviewApp({ onLibraryLoaded }: { onLibraryLoaded: () => void }) {
  const { t } = useI18n();
  const isLoaded = useLibrary();
  const path = useFileStore(({ stillPreviewPath }) => stillPreviewPath);
  const name = useDisplayName(path ?? '');
  useEffect(() => {
    if (isLoaded) onLibraryLoaded();
  }, [isLoaded, onLibraryLoaded]);
  useEffect(() => {
    if (name) document.title = `${name} — Kivo`;
  }, [name]);

  return (
    <>
      {isLoaded && !isRemoteEditWorkerWindow() && <Frame />}
      {isLoaded && <StillPreview />}
      {!path && <p className={styles.loading}>{t('common.loading')}</p>}
    </>
  );
}

function Frame() {
  useEffect(
    () =>
      combineDisposers([
        saveLayoutChoices(),
        openStacksAroundSelection(),
        closeWhenEmpty(),
        forgetRemovedStill(),
        followPlayerKeys(),
      ]),
    [],
  );
  return (
    <>
      <header className={styles.titleBar}>
        <TitleBar
          iconSize={20}
          end={
            <>
              <CustomTagPaletteToggle />
              <WorkspaceCycleButton />
            </>
          }
        />
      </header>
      <CustomTagPaletteHost />
    </>
  );
}
