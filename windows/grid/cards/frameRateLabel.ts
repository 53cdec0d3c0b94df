/** A clip's frame rate, rounded for its card (phones record rates like 29.987505). Null when it is unknown. */
export function frameRateLabel(fps: string | null | undefined): string | null {
  if (!fps || fps === 'Unknown') return null;
  return `${fps.replace(/(\.\d{3})\d+$/, '$1')}fps`;
}
