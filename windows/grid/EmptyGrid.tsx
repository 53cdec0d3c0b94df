import { Clapperboard, FolderOpen, Image, type LucideIcon, SearchX, Trash2 } from 'lucide-react';
import { type LabelKey, useI18n } from '../i18n/index.ts';
import { useFileStore } from '../state/index.ts';
import { Button, EmptyState } from '../ui/index.ts';
import type { EmptyReason } from './emptyReason.ts';

const MESSAGES: Readonly<Record<EmptyReason, { icon: LucideIcon; title: LabelKey; hint?: LabelKey }>> = {
  trash: { icon: Trash2, title: 'trash.empty' },
  noFolder: { icon: FolderOpen, title: 'grid.noFolder', hint: 'grid.openFolderHint' },
  filters: { icon: SearchX, title: 'grid.noFiles', hint: 'grid.filtersHideAll' },
  noStills: { icon: Image, title: 'grid.noFiles', hint: 'grid.noStillFiles' },
  noClips: { icon: Clapperboard, title: 'grid.noFiles', hint: 'grid.noMovieFiles' },
  noFiles: { icon: Clapperboard, title: 'grid.noFiles', hint: 'grid.noSupportedFiles' },
};

interface EmptyGridProps {
  reason: EmptyReason;
  onAddFolder?: () => void;
}

export function EmptyGrid({ reason, onAddFolder }: EmptyGridProps) {
  const { t } = useI18n();
  const clearFilters = useFileStore((store) => store.clearFilters);
  const { icon, title, hint } = MESSAGES[reason];
  return (
    <EmptyState icon={icon} title={t(title)} hint={hint && t(hint)}>
      {reason === 'noFolder' && onAddFolder && (
        <Button kind="primary" onClick={onAddFolder}>
          {t('folder.addFolder')}
        </Button>
      )}
      {reason === 'filters' && (
        <Button kind="primary" onClick={clearFilters}>
          {t('filters.clearAll')}
        </Button>
      )}
    </EmptyState>
  );
}
