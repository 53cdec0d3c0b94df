import type { Translate } from '../../i18n/index.ts';
import type { StackInfo } from '../../state/index.ts';
import type { BadgeTone } from './badgeTones.ts';

const TONES = { 'nikon-burst': 'amber', 'edit-variant': 'violet', manual: 'sky' } as const;

/** In an open stack, only the photo on top keeps the colour of its kind of stack. */
export function stackBadgeTone({ kind, isTop, isExpanded }: StackInfo): BadgeTone {
  return isExpanded && !isTop ? 'grey' : TONES[kind];
}

export function stackBadgeTitle({ kind, isTop, isExpanded, visibleCount }: StackInfo, t: Translate): string {
  return t('file.stackBadge', {
    action: t(isExpanded ? 'file.collapse' : 'file.expand'),
    kind: t(kind === 'edit-variant' ? 'file.variantStack' : 'file.stack'),
    count: visibleCount,
    role: t(isTop ? 'file.top' : 'file.member'),
  });
}
