export interface Picture {
  width: number;
  height: number;
  /** Red, green and blue of each pixel, without gaps between the rows. */
  samples: Uint8Array | Uint16Array;
}

/** Makes one pixel, their average, of each square of so many pixels. A last incomplete row or column is dropped. */
export function scaleDown({ width, height, samples }: Picture, factor: number): Picture {
  const smallWidth = Math.floor(width / factor);
  const smallHeight = Math.floor(height / factor);
  const small = samples.slice(0, smallWidth * smallHeight * 3);
  const sums = new Uint32Array(smallWidth * 3);
  for (let y = 0; y < smallHeight; y++) {
    sums.fill(0);
    for (let row = y * factor; row < (y + 1) * factor; row++)
      addRow(sums, samples.subarray(row * width * 3), factor);
    small.set(
      sums.map((sum) => Math.round(sum / factor ** 2)),
      y * sums.length,
    );
  }
  return { width: smallWidth, height: smallHeight, samples: small };
}

function addRow(sums: Uint32Array, row: Picture['samples'], factor: number): void {
  let from = 0;
  for (let to = 0; to < sums.length; to += 3) {
    let red = sums[to] ?? 0;
    let green = sums[to + 1] ?? 0;
    let blue = sums[to + 2] ?? 0;
    for (let column = 0; column < factor; column++, from += 3) {
      red += row[from] ?? 0;
      green += row[from + 1] ?? 0;
      blue += row[from + 2] ?? 0;
    }
    sums[to] = red;
    sums[to + 1] = green;
    sums[to + 2] = blue;
  }
}

/** Stretches samples of fewer bits over the whole range of 16. */
export function spreadTo16Bits({ samples }: Picture, bits: number): void {
  const scale = 65535 / (2 ** bits - 1);
  for (let index = 0; index < samples.length; index++)
    samples[index] = Math.round((samples[index] ?? 0) * scale);
}
