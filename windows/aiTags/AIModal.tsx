/*
 * Lets the user pick tags and narrows the grid to the files that have them. The modal owns the
 * selection and the search text; the chips in the list and those in the selection call the same
 * toggle, and the button at the bottom counts the matches and applies them. The and/or mode lives
 * in a store outside, so it outlasts the dialog, while selection and search text start empty each
 * time.
 */
import { xor } from 'es-toolkit';
import { Sparkles, X } from 'lucide-react';
import { useState } from 'react';
import { foldForSearch } from '../../common/base/foldForSearch.ts';
import type { VisionTags } from '../../common/services/aiAnalysis.ts';
import { useI18n } from '../i18n/index.ts';
import { inBackground } from '../state/index.ts';
import { Button, Dialog, EmptyState, Icon, Segments, TextField } from '../ui/index.ts';
import styles from './AIModal.module.css';
import { showFilesWithTags, useMatchCount, useTagMode, useVisionTags } from './useVisionTags.ts';

export function AIModal({ onClose }: { onClose: () => void }) {
  const { t } = useI18n();
  const known = useVisionTags();
  const [selected, setSelected] = useState<string[]>([]);
  const [search, setSearch] = useState('');
  // Until the tags are known there are no translations, and a label is the tag itself.
  const labelOf = labellerOf(known?.translations ?? {});
  // Adds a missing tag and removes a present one: ['cat', 'dog'] with 'dog' gives ['cat'], with
  // 'sky' gives ['cat', 'dog', 'sky']. The result is a new array, which makes useMatchCount count
  // again; typing in the search field keeps the old array and so causes no count.
  const toggle = (tag: string) => setSelected(xor(selected, [tag]));
  const choice = { selected, labelOf, onToggle: toggle };
  return (
    <Dialog
      title={t('ai.title')}
      badge={<span className={styles.badge}>Apple Intelligence</span>}
      closeLabel={t('common.close')}
      onClose={onClose}
      actions={<ShowButton selected={selected} onShown={onClose} />}
    >
      <div className={styles.search}>
        <div className={styles.tools}>
          <TextField
            label={t('ai.searchPlaceholder')}
            placeholder={t('ai.searchPlaceholder')}
            isLabelHidden
            autoFocus
            value={search}
            onChange={setSearch}
          />
          <ModeSwitch />
        </div>
        <Selection {...choice} onClear={() => setSelected([])} />
        <div className={styles.tags}>{known && <Tags tags={known.tags} search={search} {...choice} />}</div>
      </div>
    </Dialog>
  );
}

/** The helper translates into Japanese only, so that is shown whatever the language of the window. */
function labellerOf(translations: VisionTags['translations']): (tag: string) => string {
  // A Map has no inherited keys, so a tag such as 'constructor' finds nothing unless it has a
  // translation.
  const japaneseOf = new Map(Object.entries(translations));
  return (tag) => {
    const japanese = japaneseOf.get(tag);
    // 'dog' with the translation '犬' becomes '犬 / dog', so the search finds it by either word. A
    // missing, empty or identical translation leaves the plain tag.
    return japanese && japanese !== tag ? `${japanese} / ${tag}` : tag;
  };
}

/**
 * Both the count and the final request read this store, so a switch takes effect on the tags
 * already selected.
 */
function ModeSwitch() {
  const current = useTagMode();
  return (
    <Segments>
      {(['or', 'and'] as const).map((mode) => (
        <button
          key={mode}
          type="button"
          aria-pressed={mode === current}
          onClick={() => useTagMode.setState(mode)}
        >
          {mode.toUpperCase()}
        </button>
      ))}
    </Segments>
  );
}

/**
 * What the list of tags and the selection share, so that a tag has the same label and the same
 * toggle in both.
 */
interface Choice {
  selected: string[];
  labelOf: (tag: string) => string;
  onToggle: (tag: string) => void;
}

/**
 * The search only hides chips. A selected tag that doesn't match it stays selected and still
 * counts.
 */
function Tags({
  tags,
  search,
  selected,
  labelOf,
  onToggle,
}: Choice & Pick<VisionTags, 'tags'> & { search: string }) {
  const { t } = useI18n();
  // Checked before the search is applied: a search without hits shows no chips, not this hint.
  if (tags.length === 0)
    return <EmptyState icon={Sparkles} title={t('ai.noAnalysis')} hint={t('ai.scanHint')} />;
  return tags
    .filter(({ tag }) => foldForSearch(labelOf(tag)).includes(foldForSearch(search)))
    .map(({ tag, count }) => (
      <button
        key={tag}
        type="button"
        className={styles.chip}
        aria-pressed={selected.includes(tag)}
        onClick={() => onToggle(tag)}
      >
        {labelOf(tag)} <small>{count}</small>
      </button>
    ));
}

/**
 * Each chip here is selected already, so the shared toggle can only remove it.
 */
function Selection({ selected, labelOf, onToggle, onClear }: Choice & { onClear: () => void }) {
  const { t } = useI18n();
  return (
    <div className={styles.selection} data-empty={selected.length === 0}>
      {t('ai.selected')}
      {selected.map((tag) => (
        <button key={tag} type="button" className={styles.chip} aria-pressed onClick={() => onToggle(tag)}>
          {labelOf(tag)}
          <Icon shape={X} />
        </button>
      ))}
      <Button onClick={onClear}>{t('ai.clearAll')}</Button>
    </div>
  );
}

/** Disabled when no file matches: an empty list would filter nothing. */
function ShowButton({ selected, onShown }: { selected: string[]; onShown: () => void }) {
  const { t } = useI18n();
  const count = useMatchCount(selected);
  // A null count means either that nothing is selected or that the count is under way; the
  // selection tells which. A count of 0 is shown as a number, with the button disabled.
  const waiting = selected.length === 0 ? 'ai.selectTags' : 'ai.searching';
  return (
    <div className={styles.show}>
      <Button
        kind="primary"
        disabled={!count}
        onClick={() => inBackground(showFilesWithTags(selected), onShown)}
      >
        {count === null ? t(waiting) : t('ai.showClips', { count })}
      </Button>
    </div>
  );
}
