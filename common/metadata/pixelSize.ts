/** Reads a resolution such as "6000x4000" or "6000 × 4000". */
export function parsePixelSize(text: string | null | undefined): { w: number; h: number } | undefined {
  const [, width, height] = /(\d+)\s*[x×]\s*(\d+)/i.exec(text ?? '') ?? [];
  const size = { w: Number(width), h: Number(height) };
  return size.w > 0 && size.h > 0 ? size : undefined;
}
