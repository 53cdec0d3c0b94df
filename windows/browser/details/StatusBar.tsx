import type { CSSProperties } from 'react';
import { useI18n } from '../../i18n/index.ts';
import { useFileStore } from '../../state/index.ts';
import { ProgressRing, tooltip, tooltipWhenCut } from '../../ui/index.ts';
import styles from './StatusBar.module.css';
import { EXPORT_ITEM, STATUS_ITEMS, type StatusItem } from './statusItems.ts';
import { runningExport, useStatus } from './useStatus.ts';

/** The library and the work on it at a glance. */
export function StatusBar() {
  const { t } = useI18n();
  const status = useStatus();
  const draw = (item: StatusItem) => {
    const text = item.text(status, t);
    return text && <Item key={item.id} item={item} text={text} tone={item.tone?.(status)} />;
  };
  return (
    <div className={styles.statusBar}>
      {STATUS_ITEMS.map((item) =>
        'id' in item ? (
          draw(item)
        ) : (
          <div key="kinds" className={styles.kinds}>
            {item.map(draw)}
          </div>
        ),
      )}
    </div>
  );
}

/** The running export, for where a viewer covers the status bar. */
export function ExportStatus() {
  const { t } = useI18n();
  const text = EXPORT_ITEM.text({ exported: useFileStore(runningExport) }, t);
  return (
    text && (
      <div className={styles.alone}>
        <Item item={EXPORT_ITEM} text={text} />
      </div>
    )
  );
}

function Item({ item, text, tone }: { item: StatusItem; text: string; tone?: string }) {
  const { t } = useI18n();
  const { isBusy, isAtEnd, color, command } = item;
  const look = {
    className: styles.item,
    'data-tone': tone,
    'data-at-end': isAtEnd,
    'data-kind': color !== undefined,
    style: { '--kind': color } as CSSProperties,
  };
  const content = (
    <>
      {isBusy && <ProgressRing label={text} />}
      <span className={styles.text} {...tooltipWhenCut}>
        {text}
      </span>
    </>
  );
  if (!command) return <div {...look}>{content}</div>;
  return (
    <button
      type="button"
      {...look}
      {...tooltip(t(command.hint))}
      onDoubleClick={command.run}
      // Enter and Space report a click with a `detail` of 0. Only the mouse needs a double click.
      onClick={(event) => event.detail === 0 && command.run()}
    >
      {content}
    </button>
  );
}
