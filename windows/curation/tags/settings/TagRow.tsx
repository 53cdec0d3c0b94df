/*
 * Edits one tag of the list: its code, description and colour, or its removal. The row shows what
 * the tag prop says and hands changes to its parent, which passes the changed tag back. A code
 * that is empty or shared is marked as invalid but still accepted, so that it can be corrected
 * while typing; it is the editor that keeps Save disabled until then.
 */
import { X } from 'lucide-react';
import {
  CUSTOM_TAG_COLORS,
  type CustomTag,
  normalizeCustomTagCode,
} from '../../../../common/library/customTags.ts';
import { tagButtonStyle } from '../../../../common/library/tagStyle.ts';
import { useI18n } from '../../../i18n/index.ts';
import { IconButton, TextField, tooltip, useComposing } from '../../../ui/index.ts';
import styles from './TagRow.module.css';

interface TagRowProps {
  tag: CustomTag;
  /** In the list, from 0. */
  index: number;
  /** The tag has just been added, and is to be named next. */
  isNew: boolean;
  /** Whether another tag has its code. */
  isDuplicate: boolean;
  /**
   * Gets only the changed fields. The editor spreads them over the tag, so whatever is left out
   * stays as it was.
   */
  onChange: (change: Partial<CustomTag>) => void;
  onDelete: () => void;
}

export function TagRow({ tag, index, isNew, isDuplicate, onChange, onDelete }: TagRowProps) {
  const { t } = useI18n();
  // The colour is put in lower case before it is compared with those offered, so a tag with
  // #EF4444 still marks the button for #ef4444.
  const { code, description, color } = tag;
  // NFKC turns full-width characters into plain ones, so "Ａ１" reaches the code's own normalization
  // as "A1".
  const typedCode = useComposing(code, (text) =>
    onChange({ code: normalizeCustomTagCode(text.normalize('NFKC')) }),
  );
  return (
    <li className={styles.row}>
      <input
        className={styles.code}
        style={tagButtonStyle(color)}
        {...typedCode}
        maxLength={3}
        spellCheck={false}
        aria-label={`${t('customTags.title')} ${index + 1}`}
        aria-invalid={isDuplicate || !code}
        // biome-ignore lint/a11y/noAutofocus: whoever adds a tag has asked for it.
        autoFocus={isNew}
        onFocus={(event) => event.target.select()}
      />
      <div className={styles.description}>
        <TextField
          label={t('customTags.description')}
          isLabelHidden
          placeholder={t('customTags.description')}
          value={description}
          maxLength={120}
          onChange={(text) => onChange({ description: text })}
        />
      </div>
      {CUSTOM_TAG_COLORS.slice(0, 8).map((offered) => (
        <button
          key={offered}
          type="button"
          className={styles.color}
          style={{ color: offered }}
          aria-label={offered}
          aria-pressed={offered === color.toLowerCase()}
          onClick={() => onChange({ color: offered })}
          {...tooltip(offered)}
        />
      ))}
      <IconButton icon={X} label={`${t('common.delete')} ${code || index + 1}`} onClick={onDelete} />
    </li>
  );
}
