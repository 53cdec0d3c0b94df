import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import { useI18n } from '../../i18n/index.ts';
import { type DisplayFileEntry, getFocusDistanceHelpText } from '../../state/index.ts';
import badgeStyles from '../../still/badges/Badge.module.css';
import { tooltip } from '../../ui/index.ts';
import styles from './Badges.module.css';
import { type Badge, cardBadges } from './cardBadges.ts';

interface BadgesProps {
  file: DisplayFileEntry;
  metadata: FileMetadata | undefined;
  isEdited: boolean;
  hasGpx: boolean;
}

/** What is known of a file, small in the corners of its picture. */
export function Badges({ file, ...facts }: BadgesProps) {
  const { language } = useI18n();
  const helpOf = ({ help }: Badge) => {
    if (help === 'variant') return tooltip(`Edit Variant: ${file.editVariant?.label}`);
    return help && tooltip(getFocusDistanceHelpText(language));
  };
  return Object.entries(cardBadges(file, facts)).map(
    ([corner, badges]) =>
      badges.length > 0 && (
        <div key={corner} className={styles.corner} data-corner={corner}>
          {badges.map((badge) => (
            <span key={badge.text} className={badgeStyles.badge} data-tone={badge.tone} {...helpOf(badge)}>
              {badge.text}
            </span>
          ))}
        </div>
      ),
  );
}
