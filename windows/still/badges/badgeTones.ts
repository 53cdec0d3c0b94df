/** The tones of badges. The style sheet has their exact colours. */
export type BadgeTone =
  | 'plain'
  | 'yellow'
  | 'orange'
  | 'dark-orange'
  | 'red'
  | 'dark-red'
  | 'blue'
  | 'green'
  | 'emerald'
  | 'purple'
  | 'cyan'
  | 'amber'
  | 'dark-amber'
  | 'sky'
  | 'teal'
  | 'violet'
  | 'rose'
  | 'grey';

/** By the colour of an edit variant. */
export const VARIANT_TONES = {
  violet: 'violet',
  blue: 'blue',
  green: 'emerald',
  amber: 'amber',
  rose: 'rose',
  zinc: 'grey',
} as const;
