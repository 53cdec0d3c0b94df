/*
 * Renders the dialog for importing a card and, on a second tab, for editing the organize settings.
 * The state of both tabs lives in two hooks called above the tab switch, so what they hold
 * outlasts a change of tabs even though the tab's content is unmounted. The phase of the import
 * run governs both tabs: while it is `applying`, the dialog is locked and the action buttons of
 * either tab are disabled.
 */
import { useState } from 'react';
import { useI18n } from '../i18n/index.ts';
import { Button, Choices, Dialog } from '../ui/index.ts';
import styles from './ImportModal.module.css';
import { ImportTab } from './ImportTab.tsx';
import { Notice } from './Notice.tsx';
import { OrganizeTab } from './OrganizeTab.tsx';
import { type CardImport, useCardImport } from './useCardImport.ts';
import { useOrganizeSettings } from './useOrganizeSettings.ts';

/**
 * `as const` keeps the values as literals, which gives `tab` the type 'import' | 'organize'
 * instead of string.
 */
const TABS = [
  ['import', 'import.tabImport'],
  ['organize', 'import.tabOrganize'],
] as const;

/** Imports a card, and holds the settings for organizing on its second tab. */
export function ImportModal({ onClose }: { onClose: () => void }) {
  const { t } = useI18n();
  const [tab, setTab] = useState<(typeof TABS)[number][0]>('import');
  const card = useCardImport();
  const organize = useOrganizeSettings(onClose);
  const isApplying = card.run.phase === 'applying';

  // Built on each render but handed to the dialog just for the organize tab. As long as
  // `organize.settings` is empty, saving is disabled and the tab shows '…' in place of the form.
  const organizeActions = (
    <>
      {organize.error && (
        <div className={styles.saveError}>
          <Notice tone="danger">{organize.error}</Notice>
        </div>
      )}
      <Button disabled={isApplying} onClick={onClose}>
        {t('common.cancel')}
      </Button>
      <Button
        kind="primary"
        // Saving closes the dialog, which must stay open during an import.
        disabled={!organize.settings || organize.isSaving || isApplying}
        onClick={organize.save}
      >
        {t(organize.isSaving ? 'common.saving' : 'import.saveSettings')}
      </Button>
    </>
  );
  return (
    <Dialog
      title={t('import.title')}
      closeLabel={t('common.close')}
      onClose={onClose}
      closesOutside
      isLocked={isApplying}
      actions={tab === 'import' ? <ImportActions card={card} onClose={onClose} /> : organizeActions}
    >
      <div className={styles.content}>
        <Choices
          options={TABS.map(([value, label]) => ({ value, label: t(label) }))}
          value={tab}
          onChoose={setTab}
        />
        {tab === 'import' && <ImportTab card={card} />}
        {tab === 'organize' &&
          (organize.settings ? <OrganizeTab settings={organize.settings} onChange={organize.change} /> : '…')}
      </div>
    </Dialog>
  );
}

function ImportActions({ card, onClose }: { card: CardImport; onClose: () => void }) {
  const { t } = useI18n();
  const { run, newCount, start } = card;
  // Once a run has ended, well or badly, there is nothing left to cancel, so a single focused
  // button replaces the pair below.
  if (run.phase === 'done' || run.phase === 'failed')
    return (
      <Button autoFocus onClick={onClose}>
        {t('common.close')}
      </Button>
    );
  // With `newCount` at 0 the start is blocked as well. With 12, the label carries that number and
  // the button works until the run begins.
  const isApplying = run.phase === 'applying';
  return (
    <>
      <Button disabled={isApplying} onClick={onClose}>
        {t('common.cancel')}
      </Button>
      <Button kind="primary" disabled={isApplying || newCount === 0} onClick={start}>
        {t('import.run', { count: newCount })}
      </Button>
    </>
  );
}
