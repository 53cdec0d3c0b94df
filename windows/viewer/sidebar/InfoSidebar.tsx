import { ChevronLeft, ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { useI18n } from '../../i18n/index.ts';
import {
  getCurrentVisibleFiles,
  indexOfPath,
  stepTarget,
  useDisplayName,
  useFileStore,
} from '../../state/index.ts';
import { IconButton, Segments, tooltip, tooltipWhenCut } from '../../ui/index.ts';
import { runOnShownStill, viewerCommands } from '../viewerCommands.ts';
import type { ShownStill } from '../viewerStore.ts';
import { Navigator } from '../zoom/Navigator.tsx';
import { ZoomControls } from '../zoom/ZoomControls.tsx';
import { AfSection } from './AfSection.tsx';
import { CritiqueHost } from './CritiqueHost.tsx';
import { ExifRows } from './ExifRows.tsx';
import { Histogram } from './Histogram.tsx';
import styles from './InfoSidebar.module.css';

export function InfoSidebar({ still }: { still: ShownStill }) {
  const { t } = useI18n();
  const name = useDisplayName(still.path);
  const hasEdit = useFileStore(({ editedFilePaths }) => editedFilePaths.has(still.path));
  const wantsEdit = useFileStore(({ previewImageMode }) => previewImageMode === 'edited');
  const showsEdit = hasEdit && wantsEdit;
  return (
    <aside className={`quiet-pro-preview-sidebar ${styles.sidebar}`}>
      <div className={styles.sections}>
        <Group title={t('preview.display')}>
          <DisplayChoice hasEdit={hasEdit} showsEdit={showsEdit} />
        </Group>
        <h2 className={styles.name} {...tooltipWhenCut}>
          {name}
        </h2>
        <Group title="EXIF">
          <ExifRows />
        </Group>
        {!still.failure && (
          <Group title={t('preview.histogram')}>
            <Histogram picture={still.picture} />
          </Group>
        )}
        <AfSection />
        <CritiqueHost still={still} hasEdit={hasEdit} showsEdit={showsEdit} />
      </div>
      <div className={styles.foot}>
        <NavigationRow path={still.path} />
        <Navigator />
        <ZoomControls />
      </div>
    </aside>
  );
}

function Group({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section>
      <h3 className={styles.heading}>{title}</h3>
      {children}
    </section>
  );
}

function DisplayChoice({ hasEdit, showsEdit }: { hasEdit: boolean; showsEdit: boolean }) {
  const { t } = useI18n();
  const { setPreviewImageMode } = useFileStore.getState();
  return (
    <Segments>
      <button type="button" aria-pressed={!showsEdit} onClick={() => setPreviewImageMode('original')}>
        {t('preview.original')}
      </button>
      <button
        type="button"
        aria-pressed={showsEdit}
        disabled={!hasEdit}
        {...tooltip(t(hasEdit ? 'preview.showEdited' : 'preview.noEdit'))}
        onClick={() => setPreviewImageMode('edited')}
      >
        {t('preview.edited')}
      </button>
    </Segments>
  );
}

function NavigationRow({ path }: { path: string }) {
  const { t } = useI18n();
  const files = useFileStore(getCurrentVisibleFiles);
  const index = indexOfPath(files, path);
  // A filter can hide the shown still, as after it got a star. The steps lead on from there all the same.
  const hasPrevious = useFileStore((store) => stepTarget(store, path, -1) !== undefined);
  const hasNext = useFileStore((store) => stepTarget(store, path, 1) !== undefined);
  return (
    <div className={styles.navigation}>
      <IconButton
        icon={ChevronLeft}
        label={t('edit.navigation.previousAria')}
        disabled={!hasPrevious}
        onClick={() => runOnShownStill(viewerCommands.previous)}
      />
      {index >= 0 && `${index + 1} / ${files.length}`}
      <IconButton
        icon={ChevronRight}
        label={t('edit.navigation.nextAria')}
        disabled={!hasNext}
        onClick={() => runOnShownStill(viewerCommands.next)}
      />
    </div>
  );
}
