/*
 * Tells how an import or organize run went: a line of counts, warnings about files left behind,
 * and a list of reasons. It joins the plan made beforehand with the result of applying it, since a
 * file can drop out at either stage. Whether the run counts as incomplete is decided by
 * `isIncomplete`, which also decides whether a closing window waits for this report to be read.
 */
import { CircleCheck, TriangleAlert } from 'lucide-react';
import { nameOf } from '../../common/base/paths.ts';
import type { DeferredFile, TransferPreview, TransferResult } from '../../common/organize/transfer.ts';
import { rawFailureTexts, type Translate, useI18n } from '../i18n/index.ts';
import { Icon, withoutEmoji } from '../ui/index.ts';
import { isIncomplete } from './applyPlan.ts';
import { ErrorLines, Notice } from './Notice.tsx';
import styles from './TransferReport.module.css';

interface TransferReportProps {
  kind: 'import' | 'organize';
  plan: TransferPreview;
  result: TransferResult;
}

/** The counts leave out what could not be planned, so that is told too: people wipe their card after reading this. */
export function TransferReport({ kind, plan, result }: TransferReportProps) {
  const { t } = useI18n();
  const {
    appliedCount: applied,
    skippedCount: skipped,
    deferredCount: deferred,
    failedCount: failed,
  } = result;
  const pending = plan.summary.pendingLocalFiles;
  const isOrganize = kind === 'organize';
  // These files were pending when the plan was made, so the result doesn't list them. Giving them
  // the shape of a deferred file lets both kinds share the formatting below.
  const pendingFiles = plan.pendingPaths.map((sourcePath) => ({ sourcePath, reason: 'unfinished' as const }));
  // Errors from planning come first and unchanged; the others begin with the file name. When
  // organizing, a file can go through more than one channel, so errors from applying also name
  // theirs, as in `[local] DSC_0001.NEF: …`.
  const errors = [
    ...plan.errors,
    ...[...pendingFiles, ...result.deferred].map(
      (file) => `${nameOf(file.sourcePath)}: ${reasonOf(file, t)}`,
    ),
    ...result.errors.map(
      ({ channel, sourcePath, message }) =>
        `${isOrganize ? `[${channel}] ` : ''}${nameOf(sourcePath)}: ${message}`,
    ),
  ];
  // A single file left out is enough: 200 applied and 1 deferred still shows the warning sign
  // instead of the check mark.
  const hasLeftFiles = isIncomplete(plan, result);
  return (
    <div className={styles.report} role="status">
      <p className={styles.counts} data-incomplete={hasLeftFiles}>
        <Icon shape={hasLeftFiles ? TriangleAlert : CircleCheck} />
        {withoutEmoji(t(`${kind}.complete`, { applied, skipped, deferred, failed }))}
      </p>
      {!isOrganize && hasLeftFiles && <Notice tone="warning">{t('import.incomplete')}</Notice>}
      {isOrganize && pending > 0 && (
        <Notice tone="warning">{t('organize.deferred', { count: pending })}</Notice>
      )}
      {errors.length > 0 && (
        <div>
          <Notice tone="danger">{t('common.errors')}</Notice>
          <ErrorLines lines={errors} />
        </div>
      )}
    </div>
  );
}

/**
 * Reasons other than `missing` and `empty` fall through to the text for unfinished files, so a
 * newly added reason would read as unfinished until it gets its own case.
 */
function reasonOf({ reason }: DeferredFile, t: Translate): string {
  if (reason === 'missing') return rawFailureTexts().notFound;
  return t(reason === 'empty' ? 'import.emptyFile' : 'import.unfinishedFile');
}
