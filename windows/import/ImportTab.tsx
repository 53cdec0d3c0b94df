/*
 * Lays out the import tab: source, destination, preview, and below them the progress or outcome of
 * the run. All state comes in through `card` and choices go back through its setters, so no part
 * keeps a copy that could disagree. `run.phase` decides what can be done and seen: the folders can
 * be changed in `compose` alone, `applying` adds the progress, and `failed` or `done` adds an
 * error or a report under the preview.
 */
import { X } from 'lucide-react';
import { useI18n } from '../i18n/index.ts';
import { inBackground } from '../state/index.ts';
import { FolderField, Group, IconButton, Select, withoutEmoji } from '../ui/index.ts';
import type { ImportPreview } from './followImportPreview.ts';
import { ImportPreviewTable } from './ImportPreviewTable.tsx';
import styles from './ImportTab.module.css';
import { Busy, Notice } from './Notice.tsx';
import { TransferProgress } from './TransferProgress.tsx';
import { TransferReport } from './TransferReport.tsx';
import type { CardImport } from './useCardImport.ts';

export function ImportTab({ card }: { card: CardImport }) {
  const { t } = useI18n();
  const { folders, preview, run } = card;
  // Each folder serves as both value and label. A prompt to choose is put in front of them in the
  // list, which is disabled when there are no library folders; the warning at the top then tells
  // why.
  const destinations = folders.map((folder) => ({ value: folder, label: folder }));
  // The report sets the result against the plan, so it needs a preview that is `ready` as well as
  // a run that is `done`.
  return (
    <>
      {folders.length === 0 && <Notice tone="warning">{t('import.noLibraryFolder')}</Notice>}
      <Source card={card} />
      <Group label={t('import.destination')}>
        <Select
          label={t('import.destination')}
          isLabelHidden
          value={card.destination}
          options={[{ value: '', label: `— ${t('common.choose')} —` }, ...destinations]}
          onChange={card.setDestination}
          disabled={run.phase !== 'compose' || folders.length === 0}
        />
      </Group>
      <Notice>{t('import.behavior')}</Notice>
      <Notice>{t('import.stillsOnly')}</Notice>
      <div className={styles.preview}>
        <Preview preview={preview} isDone={run.phase === 'done'} />
      </div>
      {run.phase === 'applying' && <TransferProgress label={t('import.running')} />}
      {run.phase === 'failed' && <Notice tone="danger">{run.error}</Notice>}
      {run.phase === 'done' && preview.state === 'ready' && (
        <TransferReport kind="import" plan={preview.plan} result={run.result} />
      )}
    </>
  );
}

function Source({ card: { source, setSource, run } }: { card: CardImport }) {
  const { t } = useI18n();
  const isComposing = run.phase === 'compose';
  // A falsy answer from the chooser leaves the earlier source in place, because `setSource` isn't
  // called then.
  const choose = () =>
    inBackground(
      window.vexaAPI.importSelectSourceFolder(t('import.selectSourceDialog')),
      (folder) => folder && setSource(folder),
    );
  // The clear button exists just while composing and with a source set, so the source can't be
  // emptied from here during or after a run.
  return (
    <Group label={t('import.source')}>
      <FolderField
        autoFocus
        disabled={!isComposing}
        folder={source}
        placeholder={`— ${t('common.noneSelected')} —`}
        chooseLabel={withoutEmoji(t('import.chooseFolder'))}
        onChoose={choose}
      >
        {isComposing && source && (
          <IconButton icon={X} label={t('common.clear')} onClick={() => setSource('')} />
        )}
      </FolderField>
    </Group>
  );
}

/**
 * Turns the preview state into a view: a ready plan becomes the table, the other states one line
 * each. After the run, the table gets a copy of the plan with an empty error list. The plan itself
 * must keep its errors, because the report reads them from the same object.
 */
function Preview({ preview, isDone }: { preview: ImportPreview; isDone: boolean }) {
  const { t } = useI18n();
  if (preview.state === 'ready')
    // The report below the table lists the errors.
    return <ImportPreviewTable plan={isDone ? { ...preview.plan, errors: [] } : preview.plan} />;
  return (
    <div className={styles.empty}>
      {preview.state === 'none' && <Notice>{t('import.previewHint')}</Notice>}
      {preview.state === 'building' && <Busy label={t('import.buildingPreview')} />}
      {preview.state === 'failed' && <Notice tone="danger">{preview.error}</Notice>}
    </div>
  );
}
