import { useMemo } from 'react';
import type { CustomTag } from '../../../../common/library/customTags.ts';
import { useI18n } from '../../../i18n/index.ts';
import { useFileStore } from '../../../state/index.ts';
import { tooltip } from '../../../ui/index.ts';
import { TagChip, tagText } from '../TagChip.tsx';
import { countTags } from '../taggedFiles.ts';
import styles from './TagList.module.css';
import { filesWith, type TagChoice, withTagToggled } from './tagChoice.ts';

interface TagListProps {
  tags: readonly CustomTag[];
  /** The tags that match the search. */
  found: readonly CustomTag[];
  choice: TagChoice;
  onChoose: (choice: TagChoice) => void;
}

export function TagList({ tags, found, choice, onChoose }: TagListProps) {
  const { t } = useI18n();
  const counts = useTagCounts();
  return (
    <div className={styles.tags}>
      {tags.length === 0 && <p className={styles.hint}>{t('customTags.noneYet')}</p>}
      {found.map((tag) => (
        <button
          key={tag.id}
          type="button"
          className={styles.tag}
          aria-pressed={choice.customTagIds.includes(tag.id)}
          onClick={() => onChoose(withTagToggled(choice, tag.id))}
          {...tooltip(tagText(tag))}
        >
          <TagChip tag={tag} />
          <span className={styles.description}>{tagText(tag)}</span>
          <span className={styles.count}>{counts.get(tag.id) ?? 0}</span>
        </button>
      ))}
    </div>
  );
}

/** How many files have each tag, among those of the chosen kind in the chosen folder. */
function useTagCounts() {
  const files = useFileStore((state) => filesWith(state));
  const fileCustomTags = useFileStore((state) => state.fileCustomTags);
  return useMemo(
    () =>
      countTags(
        files.map(({ filePath }) => filePath),
        fileCustomTags,
      ),
    [files, fileCustomTags],
  );
}
