// 3D colour lookup tables in the .cube text format.

/** Its domain is 0 to 1, whatever the file says. */
export interface CubeLut {
  /** Points along an edge of the lattice. */
  size: number;
  /** Red, green and blue for each point. The red index runs fastest, the blue one slowest. */
  data: Float32Array;
}

/** Null for anything but one complete 3D table. The lines of a 1D table count as too many. */
export function parseCubeFile(content: string): CubeLut | null {
  let size = 0;
  const values: number[] = [];
  for (const line of content.split('\n')) {
    const [first = '', second = '', third = ''] = line.trim().split(/\s+/, 3);
    if (first.startsWith('LUT_3D_SIZE')) size = Number.parseInt(second, 10);
    // Comments, titles and the other keywords are no numbers.
    const point = [Number.parseFloat(first), Number.parseFloat(second), Number.parseFloat(third)];
    if (!point.some(Number.isNaN)) values.push(...point);
  }
  return size > 0 && values.length === 3 * size ** 3 ? { size, data: Float32Array.from(values) } : null;
}

/**
 * Grades 8-bit RGBA pixels in place. Interpolates within the tetrahedron of lattice points around each colour, as
 * ffmpeg's lut3d does, so that previews match extracted frames.
 */
// biome-ignore lint/complexity/noExcessiveCognitiveComplexity: one loop without calls, run for every pixel.
export function applyLutToImageData({ data: pixels }: { data: Uint8ClampedArray }, lut: CubeLut): void {
  const { size, data } = lut;
  const toLattice = (size - 1) / 255;
  const lastCell = Math.max(0, size - 2);
  const redStep = size > 1 ? 3 : 0;
  const greenStep = redStep * size;
  const blueStep = greenStep * size;

  for (let at = 0; at < pixels.length; at += 4) {
    const x = (pixels[at] ?? 0) * toLattice;
    const y = (pixels[at + 1] ?? 0) * toLattice;
    const z = (pixels[at + 2] ?? 0) * toLattice;
    const cellX = Math.min(x | 0, lastCell);
    const cellY = Math.min(y | 0, lastCell);
    const cellZ = Math.min(z | 0, lastCell);
    const red = x - cellX;
    const green = y - cellY;
    const blue = z - cellZ;
    const most = Math.max(red, green, blue);
    const least = Math.min(red, green, blue);
    const middle = red + green + blue - most - least;

    // From the cell's darkest corner to its brightest, along the axis with the largest share first.
    const first = cellX * redStep + cellY * greenStep + cellZ * blueStep;
    const fourth = first + redStep + greenStep + blueStep;
    const second = first + (red === most ? redStep : green === most ? greenStep : blueStep);
    const third = fourth - (blue === least ? blueStep : green === least ? greenStep : redStep);
    for (let channel = 0; channel < 3; channel++)
      pixels[at + channel] =
        255 *
        ((1 - most) * (data[first + channel] ?? 0) +
          (most - middle) * (data[second + channel] ?? 0) +
          (middle - least) * (data[third + channel] ?? 0) +
          least * (data[fourth + channel] ?? 0));
  }
}
