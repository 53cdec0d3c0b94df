import type { LucideIcon } from 'lucide-react';

/** An icon as bars, panels and buttons show it. Whatever it stands in names it, so it has no name of its own. */
export function Icon({ shape: Shape }: { shape: LucideIcon }) {
  return <Shape size={16} strokeWidth={1.75} aria-hidden />;
}

/** For a text that begins with an emoji and stands beside an icon, which looks the same on every system. */
export const withoutEmoji = (text: string) => text.replace(/^\p{Extended_Pictographic}\s*/u, '');
