import { useI18n } from '../../i18n/index.ts';
import { type StackInfo, useFileStore } from '../../state/index.ts';
import { tooltip } from '../../ui/index.ts';
import styles from './Badge.module.css';
import { stackBadgeTitle, stackBadgeTone } from './stackBadge.ts';

/** Opens and closes a stack. The click doesn't reach the card beneath. */
export function StackButton({ stack }: { stack: StackInfo }) {
  const { t } = useI18n();
  const title = stackBadgeTitle(stack, t);
  return (
    <button
      type="button"
      // The keyboard walks from card to card, not through thousands of buttons.
      tabIndex={-1}
      className={`${styles.badge} ${styles.stack}`}
      data-tone={stackBadgeTone(stack)}
      aria-label={title}
      {...tooltip(title)}
      onClick={(event) => {
        event.stopPropagation();
        useFileStore.getState().toggleMediaStackExpanded(stack.displayStackId);
      }}
      onDoubleClick={(event) => event.stopPropagation()}
    >
      {stack.isExpanded ? '-' : '+'}
      {stack.visibleCount}
    </button>
  );
}
