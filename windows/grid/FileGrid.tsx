import { TrashActionBar } from '../curation/index.ts';
import { getCurrentVisibleFiles, useFileStore } from '../state/index.ts';
import { EmptyGrid } from './EmptyGrid.tsx';
import { emptyReason } from './emptyReason.ts';
import styles from './FileGrid.module.css';
import { GridHeading } from './GridHeading.tsx';
import { PhotoGrid } from './PhotoGrid.tsx';
import { useVisibleSelection } from './useVisibleSelection.ts';

interface FileGridProps {
  /** Offered in an empty library. Left out while the folder panel is shown, which has the same button. */
  onAddFolder?: () => void;
}

export function FileGrid({ onAddFolder }: FileGridProps) {
  const files = useFileStore(getCurrentVisibleFiles);
  const reason = useFileStore(emptyReason);
  const hasHeading = useFileStore(({ trashMode, currentFolders }) => trashMode || currentFolders.length > 0);
  const trashMode = useFileStore((store) => store.trashMode);
  useVisibleSelection(files);
  return (
    <section className={styles.region}>
      {trashMode && <TrashActionBar />}
      {hasHeading && <GridHeading fileCount={files.length} />}
      {reason ? <EmptyGrid reason={reason} onAddFolder={onAddFolder} /> : <PhotoGrid files={files} />}
    </section>
  );
}
