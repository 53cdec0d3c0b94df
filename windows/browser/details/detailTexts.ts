import type { AfPoint, FileMetadata } from '../../../common/metadata/fileMetadata.ts';

/** Such as "14-bit", or "10/8-bit" when luma and chroma differ. Other channels that differ are shown as recorded. */
export function bitDepth(metadata: FileMetadata): string | null {
  const { bitDepthLuma: luma, bitDepthChroma: chroma, bitsPerSample } = metadata;
  const recorded = luma && chroma ? (luma === chroma ? luma : `${luma}/${chroma}`) : bitsPerSample;
  if (!recorded) return null;
  const [depth, ...others] = new Set(recorded.split(',').flatMap((bits) => bits.trim() || []));
  return depth && others.length === 0 ? `${depth}-bit` : recorded;
}

export function position({ latitude, longitude }: FileMetadata): string | null {
  return latitude == null || longitude == null ? null : `${latitude.toFixed(5)}, ${longitude.toFixed(5)}`;
}

export function sampleRate({ audioSampleRate }: FileMetadata): string | null {
  const hertz = Number.parseInt(audioSampleRate ?? '', 10);
  return hertz > 0 ? `${Math.round(hertz / 1000)} kHz` : null;
}

/** The kind of focus area and where it lay, from the top left of the picture. */
export function afPointText({ areaMode, x, y, imgW, imgH }: AfPoint): string {
  const percent = (part: number, whole: number) => `${((part / whole) * 100).toFixed(1)}%`;
  return `${areaMode} (${percent(x, imgW)}, ${percent(y, imgH)})`.trim();
}
