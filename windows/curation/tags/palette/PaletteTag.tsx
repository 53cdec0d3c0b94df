/*
 * Draws one list item of the palette: a button in the tag's colour that adds the tag to all
 * targets, and a cross that takes it from them. Targets and count come from the caller and clicks
 * go straight to the store's actions, so the item has no state of its own. Its mark changes only
 * when a new count arrives.
 */
import { Check, Minus, X } from 'lucide-react';
import type { CustomTag, CustomTagSettings } from '../../../../common/library/customTags.ts';
import { tagButtonStyle } from '../../../../common/library/tagStyle.ts';
import { keysOf, markingCommands } from '../../../commands/index.ts';
import { useI18n } from '../../../i18n/index.ts';
import { useFileStore } from '../../../state/index.ts';
import { Icon, IconButton, tooltip } from '../../../ui/index.ts';
import { tagText } from '../TagChip.tsx';
import styles from './PaletteTag.module.css';

interface PaletteTagProps {
  tag: CustomTag;
  targets: readonly string[];
  /** How many of the targets have the tag. */
  taggedCount: number;
}

/** Gives a tag to the targets, and takes it away. */
export function PaletteTag({ tag, targets, taggedCount }: PaletteTagProps) {
  const { t } = useI18n();
  const shortcut = useFileStore(({ customTagSettings }) => shortcutOf(tag, customTagSettings));
  const { addCustomTags, removeCustomTags } = useFileStore.getState();
  const isOnSome = taggedCount > 0;
  // Of 3 targets, 2 with the tag give a minus and the pressed state "mixed", and 3 give a check.
  // Without the first condition, no targets at all would count as all of them, since 0 equals 0.
  const isOnAll = isOnSome && taggedCount === targets.length;
  return (
    <li className={styles.tag}>
      <button
        type="button"
        className={styles.add}
        style={tagButtonStyle(tag.color)}
        disabled={targets.length === 0}
        aria-pressed={isOnSome && !isOnAll ? 'mixed' : isOnAll}
        onClick={() => addCustomTags(targets, [tag.id])}
        {...tooltip(tagText(tag), shortcut)}
      >
        {tag.code}
        {isOnSome && <Icon shape={isOnAll ? Check : Minus} />}
      </button>
      <IconButton
        icon={X}
        label={t('customTags.remove', { tag: tag.code })}
        disabled={!isOnSome}
        onClick={() => removeCustomTags(targets, [tag.id])}
      />
    </li>
  );
}

/** The first nine tags have keys. */
function shortcutOf({ order }: CustomTag, settings: CustomTagSettings): string | undefined {
  // The order counts from 0 and the command ids from 1, so the tag with order 0 looks for "tag1".
  // Without such a command, the tooltip gets no shortcut.
  const command = markingCommands.find(({ id }) => id === `tag${order + 1}`);
  return command && keysOf(command, settings)[0];
}
