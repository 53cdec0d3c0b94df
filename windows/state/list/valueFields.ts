import type { ListedMetadata } from '../../../common/library/fileIndex.ts';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import { getColorCategory } from './colorCategory.ts';
import type { FilterKey } from './filterState.ts';
import { formatFocusDistanceLabel } from './focusDistance.ts';
import { nominalRate } from './nominalRate.ts';

type ReadValue = (file: FileEntry, metadata: Partial<ListedMetadata> | undefined) => string | null;

/** How the value filters read a file's value in each field. Null for a file without one. */
export const VALUE_FIELDS = {
  codec: (_, metadata) => known(metadata?.codec),
  colorCategory: (file, metadata) => known(getColorCategory(file, metadata)),
  cameraModel: (_, metadata) => metadata?.cameraModel || null,
  lens: (_, metadata) => metadata?.lensModel || null,
  profile: (_, metadata) => metadata?.profile || null,
  resolution: (_, metadata) => known(metadata?.resolution),
  /** Empty for stills. That counts as a value, so stills aren't listed among the clips whose frame rate is unknown. */
  fps: (_, metadata) => known(metadata?.fps && nominalRate(metadata.fps)),
  focalLength: (_, metadata) => metadata?.focalLength || null,
  focusDistance: (_, metadata) => formatFocusDistanceLabel(metadata),
  aperture: (_, metadata) => metadata?.aperture || null,
  exposureTime: (_, metadata) => metadata?.exposureTime || null,
  iso: (_, metadata) => metadata?.iso || null,
} satisfies { [Key in FilterKey]?: ReadValue };

export type ValueField = keyof typeof VALUE_FIELDS;

export const valueFields = Object.keys(VALUE_FIELDS).filter((key): key is ValueField => key in VALUE_FIELDS);

/** Whether files without such a value can be looked for. Only Nikons record a focus distance at all. */
export function canBeMissing(field: ValueField): boolean {
  return field !== 'focusDistance' && field !== 'colorCategory';
}

function known(value: string | null | undefined): string | null {
  return value === 'Unknown' ? null : (value ?? null);
}
