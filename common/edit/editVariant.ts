const EDIT_VARIANT_ENGINES = [
  'nikon-sdk',
  'libraw',
  'apple-raw',
  'dng-sdk',
  'heif-native',
  'jpg',
  'custom',
] as const;
export type EditVariantEngine = (typeof EDIT_VARIANT_ENGINES)[number];

/** In the order in which new variants of a file take them. */
export const EDIT_VARIANT_COLORS = ['violet', 'blue', 'green', 'amber', 'rose', 'zinc'] as const;
type EditVariantColor = (typeof EDIT_VARIANT_COLORS)[number];

/** A further version of a still with an edit, a rating, a label, tags and a critique of its own. */
export interface EditVariant {
  variantId: string;
  originalFilePath: string;
  label: string;
  engine: EditVariantEngine | null;
  color: EditVariantColor;
  sortOrder: number;
  createdAt: number;
  updatedAt: number;
}

export interface NewEditVariant {
  label?: string;
  engine?: EditVariantEngine | null;
  color?: EditVariantColor | null;
  /** The display path whose edit the variant starts from; the file's own when missing. */
  copyFromFilePath?: string;
}

export type EditVariantPatch = Partial<Pick<EditVariant, 'label' | 'engine' | 'color' | 'sortOrder'>>;

export function normalizeEditVariantEngine(value: unknown): EditVariantEngine | null {
  return EDIT_VARIANT_ENGINES.find((engine) => engine === value) ?? null;
}

export function normalizeEditVariantColor(value: unknown): EditVariantColor {
  return EDIT_VARIANT_COLORS.find((color) => color === value) ?? 'violet';
}

/** The path under which lists show a variant, and under which its edit and marks are kept. */
export function editVariantDisplayPath(variantId: string): string {
  return `kivoma-variant://${encodeURIComponent(variantId)}`;
}
