import type { EditVariantEngine } from '../../../common/edit/editVariant.ts';

const LABELS: Readonly<Partial<Record<EditVariantEngine, string>>> = {
  'nikon-sdk': 'Nikon',
  'apple-raw': 'Apple',
  'dng-sdk': 'DNG',
  libraw: 'LibRaw',
  'heif-native': 'HEIF',
  jpg: 'JPG',
};

/** What the card of a variant says about how it is developed. */
export function editVariantEngineLabel(engine: EditVariantEngine | null, originalFilePath: string): string {
  if (engine === 'libraw' && /\.dng$/i.test(originalFilePath)) return 'DNG';
  return (engine && LABELS[engine]) ?? 'Variant';
}
