import type { CustomTagSettings } from '../../../common/library/customTags.ts';
import { tooltip } from '../../ui/index.ts';
import styles from './CustomTagBadges.module.css';
import { TagChip, tagText } from './TagChip.tsx';

interface CustomTagBadgesProps {
  tagIds: readonly string[];
  settings: CustomTagSettings;
  /** How many chips there is room for. An extra chip counts the hidden tags. */
  maxVisible?: number;
  /** The class that places the tags. Without it, they take as many lines as they need. */
  className?: string;
}

/** The tags of a file, in the order in which it got them. */
export function CustomTagBadges({
  tagIds,
  settings,
  maxVisible,
  className = styles.wrapping,
}: CustomTagBadgesProps) {
  if (!settings.enabled || tagIds.length === 0) return null;
  const tags = tagIds.flatMap((tagId) => settings.tags.find(({ id }) => id === tagId) ?? []);
  if (tags.length === 0) return null;

  const shown = tags.slice(0, maxVisible);
  return (
    <span className={`${styles.badges} ${className}`}>
      {shown.map((tag) => (
        <TagChip key={tag.id} tag={tag} {...tooltip(tagText(tag))} />
      ))}
      {tags.length > shown.length && (
        <span className={styles.more} {...tooltip(tags.slice(shown.length).map(tagText).join(', '))}>
          +{tags.length - shown.length}
        </span>
      )}
    </span>
  );
}
