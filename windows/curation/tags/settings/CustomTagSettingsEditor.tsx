/*
 * Edits the list of tags as a draft laid over the saved one. The first addition, change or
 * deletion starts the draft from the list on show, and Save and Reset both end it. Rows report
 * their changes by index, and each change builds a new array, because the saved one belongs to the
 * store and must not be altered.
 */
import { useState } from 'react';
import { CUSTOM_TAG_MAX_COUNT, type CustomTag } from '../../../../common/library/customTags.ts';
import { useI18n } from '../../../i18n/index.ts';
import { useFileStore } from '../../../state/index.ts';
import { Button } from '../../../ui/index.ts';
import styles from './CustomTagSettingsEditor.module.css';
import { TagRow } from './TagRow.tsx';
import { canBeSaved, duplicateCodes, newTag } from './tagDraft.ts';

/** Where tags are made, named and coloured. Nothing changes before it is saved. */
export function CustomTagSettingsEditor({ dense = false }: { dense?: boolean }) {
  const { t } = useI18n();
  const savedTags = useFileStore(({ customTagSettings }) => customTagSettings.tags);
  /**
   * Unsaved changes; undefined while there are none. Then the saved tags are shown, also when another window saves
   * them.
   */
  const [draft, setDraft] = useState<readonly CustomTag[]>();
  // Its row takes the focus. autoFocus acts only when a row is mounted, so the id can stay here
  // afterwards.
  const [addedId, setAddedId] = useState<string>();
  const tags = draft ?? savedTags;
  const shared = duplicateCodes(tags);

  const add = () => {
    // Made from the list on show, unsaved tags included: two additions to an empty list get T01
    // and T02.
    const tag = newTag(tags);
    setDraft([...tags, tag]);
    setAddedId(tag.id);
  };
  const save = () => {
    const { customTagSettings, setCustomTagSettings } = useFileStore.getState();
    // Orders are numbered anew by place: when the first of three tags is deleted, 1 and 2 become 0
    // and 1. Otherwise the next new tag, whose order is the list's length, would share order 2.
    // The settings are read at this moment, so that the others are kept as they are now.
    setCustomTagSettings({ ...customTagSettings, tags: tags.map((tag, order) => ({ ...tag, order })) });
    // Otherwise the draft would go on hiding the saved tags, and Reset would stay enabled.
    setDraft(undefined);
  };

  return (
    <section className={styles.editor} data-dense={dense} aria-label={t('customTags.settings')}>
      <header className={styles.header}>
        <span className={styles.count}>
          {tags.length} / {CUSTOM_TAG_MAX_COUNT}
        </span>
        <Button disabled={tags.length >= CUSTOM_TAG_MAX_COUNT} onClick={add}>
          {t('customTags.add')}
        </Button>
        <Button disabled={!draft} onClick={() => setDraft(undefined)}>
          {t('common.reset')}
        </Button>
        <Button kind="primary" disabled={!draft || !canBeSaved(draft)} onClick={save}>
          {t('common.save')}
        </Button>
      </header>
      {shared.size > 0 && (
        <p className={styles.problem} role="alert">
          {t('customTags.unique')}
        </p>
      )}
      {tags.length === 0 && <p className={styles.hint}>{t('customTags.emptyHint')}</p>}
      <ul className={styles.tags}>
        {tags.map((tag, index) => (
          <TagRow
            key={tag.id}
            tag={tag}
            index={index}
            isNew={tag.id === addedId}
            isDuplicate={shared.has(tag.code)}
            onChange={(change) => setDraft(tags.with(index, { ...tag, ...change }))}
            onDelete={() => setDraft(tags.toSpliced(index, 1))}
          />
        ))}
      </ul>
    </section>
  );
}
