/*
 * Shows what an import would do before it runs: totals, errors, warnings, and a table with the
 * month and planned action of each listed file. Everything is derived from the plan passed in; no
 * state is held and the plan is left unchanged. Errors and rows are both cut to a fixed number,
 * with a line that tells of the cut, while the totals come from the plan's summary and so don't
 * depend on how many rows are shown.
 */
import { nameOf } from '../../common/base/paths.ts';
import type { TransferChannelPlan, TransferItem, TransferPreview } from '../../common/organize/transfer.ts';
import { useI18n } from '../i18n/index.ts';
import { Counts, tooltip, tooltipWhenCut } from '../ui/index.ts';
import styles from './ImportPreviewTable.module.css';
import { ErrorLines, Notice } from './Notice.tsx';

const MAX_ERRORS = 5;
/**
 * Keeps a card with thousands of photos from rendering as many rows. The cut touches the display
 * alone, since the items aren't passed on from here.
 */
const MAX_ROWS = 200;

/** The same in every language. */
const ACTION_LABELS: Record<TransferChannelPlan['action'], string> = {
  copy: 'copy',
  'rename-copy': 'copy _N',
  'skip-identical': 'skip',
  move: 'move',
  'rename-move': 'rename-move',
};

export function ImportPreviewTable({ plan: { items, summary, errors } }: { plan: TransferPreview }) {
  const { t } = useI18n();
  // Pending files get a warning, and they also choose the text for an empty table: with some
  // pending it says that no files are ready, otherwise that there are none.
  const { pendingLocalFiles: pending } = summary;
  // `slice` makes a copy, so the push below doesn't add a line to the plan's own `errors`. With 8
  // errors, five are shown and a sixth line counts the other 3; with exactly 5 there is no extra
  // line.
  const shownErrors = errors.slice(0, MAX_ERRORS);
  if (errors.length > MAX_ERRORS)
    shownErrors.push(t('import.moreErrors', { count: errors.length - MAX_ERRORS }));
  return (
    <>
      <Summary summary={summary} />
      {errors.length > 0 && <ErrorLines lines={shownErrors} />}
      {summary.isOnSourceDisk && <Notice tone="warning">{t('import.sameDisk')}</Notice>}
      {pending > 0 && <Notice tone="warning">{t('import.pending', { count: pending })}</Notice>}
      {items.length > 0 ? (
        <Table items={items.slice(0, MAX_ROWS)} />
      ) : (
        <Notice>{t(pending > 0 ? 'import.noReadyFiles' : 'import.noFiles')}</Notice>
      )}
      {items.length > MAX_ROWS && <Notice>{t('import.showingFirst', { total: items.length })}</Notice>}
    </>
  );
}

function Summary({ summary: { local, totalFiles } }: Pick<TransferPreview, 'summary'>) {
  const { t } = useI18n();
  // A summary without a `local` part counts as zeros, so the line still renders.
  const { newCopy = 0, rename = 0, skipIdentical = 0 } = local ?? {};
  const breakdown = t('import.localSummary', {
    newCount: newCopy,
    renameCount: rename,
    skipCount: skipIdentical,
  });
  const counts = [
    { label: t('import.breakdown'), count: breakdown },
    { label: t('import.total'), count: t('import.files', { count: totalFiles }) },
  ];
  return <Counts counts={counts} />;
}

/**
 * Rows are keyed by source path, because two folders of a card can hold files of the same name. A
 * month that was taken from the modification time is marked, as it may differ from the day the
 * photo was shot.
 */
function Table({ items }: { items: readonly TransferItem[] }) {
  const { t } = useI18n();
  return (
    <div className={styles.scroller}>
      <table className={styles.table}>
        <thead>
          <tr>
            <th>{t('import.columnFile')}</th>
            <th className={styles.month}>yyyy/mm</th>
            <th className={styles.action}>{t('import.columnImport')}</th>
          </tr>
        </thead>
        <tbody>
          {items.map(({ sourcePath, fileName, yyyymm, dateSource, channels }) => (
            <tr key={sourcePath}>
              <td {...tooltipWhenCut}>{fileName}</td>
              <td>
                {yyyymm} {dateSource === 'mtime' && <span className={styles.aside}>(mtime)</span>}
              </td>
              <ChannelCell plan={channels.find(({ channel }) => channel === 'local')} />
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}

function ChannelCell({ plan }: { plan?: TransferChannelPlan }) {
  // An item without a `local` channel still needs its cell, or the row would be one short of the
  // header.
  if (!plan) return <td>—</td>;
  const { action, destPath } = plan;
  // The new name is shown for `rename-copy`, `rename-move` and `move`. With `rename-copy` and a
  // destination ending in `DSC_0001_1.NEF`, the cell reads `copy _N DSC_0001_1.NEF`; for a plain
  // copy or a skip, the destination is left to the tooltip.
  const showsName = action !== 'copy' && action !== 'skip-identical';
  return (
    <td {...tooltip(destPath)}>
      <span className={styles.aside} data-action={action}>
        {ACTION_LABELS[action]}
      </span>
      {showsName && ` ${nameOf(destPath)}`}
    </td>
  );
}
