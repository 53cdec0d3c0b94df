import type { ComponentProps } from 'react';
import type { CustomTag } from '../../../common/library/customTags.ts';
import { tagButtonStyle } from '../../../common/library/tagStyle.ts';
import styles from './TagChip.module.css';

interface TagChipProps extends ComponentProps<'span'> {
  tag: CustomTag;
}

export function TagChip({ tag, ...span }: TagChipProps) {
  return (
    <span className={styles.chip} style={tagButtonStyle(tag.color)} {...span}>
      {tag.code}
    </span>
  );
}

/** The tooltip of a tag. */
export const tagText = ({ code, description }: CustomTag) => description || code;
