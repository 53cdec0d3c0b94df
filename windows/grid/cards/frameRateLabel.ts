/** The pace of a clip as its card has room for it: phones record 29.987505 frames a second. Null when it is unknown. */
export function frameRateLabel(fps: string | null | undefined): string | null {
  if (!fps || fps === 'Unknown') return null;
  return `${fps.replace(/(\.\d{3})\d+$/, '$1')}fps`;
}
