const CLASSES = [
  [7680, '8K'],
  [5760, '6K'],
  [4800, '5K'],
  [3840, '4K'],
  [2560, '2.5K'],
  [1920, 'FHD'],
  [1280, 'HD'],
] as const;

type Resolution = string | null | undefined;

/** What people call the size of a clip's picture; null for a text that isn't a width and a height. */
export function getResolutionLabel(resolution: Resolution): string | null {
  const [, width] = /^\s*(\d+)[^x]*x[^x]*$/.exec(resolution ?? '') ?? [];
  if (!width) return null;
  return CLASSES.find(([least]) => Number(width) >= least)?.[1] ?? 'SD';
}

/** The size of a still in megapixels; null when it is tiny. */
export function megapixelLabel(resolution: Resolution): string | null {
  const [width = 0, height = 0] = resolution?.split('x').map(Number) ?? [];
  const megapixels = Math.round((width * height) / 1_000_000);
  return megapixels > 0 ? `${megapixels} MP` : null;
}
