import { CopyMinus, CopyPlus } from 'lucide-react';
import { useI18n } from '../i18n/index.ts';
import { type DisplayFileEntry, useFileStore } from '../state/index.ts';
import { IconButton } from '../ui/index.ts';

/** Opens all stacks of the list, and closes them once all are open. */
export function StacksButton({ files }: { files: readonly DisplayFileEntry[] }) {
  const { t } = useI18n();
  const hasStacks = files.some(({ stackInfo }) => stackInfo);
  const areAllOpen = hasStacks && files.every(({ stackInfo }) => stackInfo?.isExpanded ?? true);
  const hint = areAllOpen ? 'stack.collapseAll' : 'stack.expandAll';
  return (
    <IconButton
      icon={areAllOpen ? CopyMinus : CopyPlus}
      label={t(hasStacks ? hint : 'stack.noneVisible')}
      isOn={areAllOpen}
      disabled={!hasStacks}
      onClick={() => useFileStore.getState().setVisibleMediaStacksExpanded(!areAllOpen)}
    />
  );
}
