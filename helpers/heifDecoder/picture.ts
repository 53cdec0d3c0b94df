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
    for (let column = 0; column < factor; column++) {
      for (let colour = to; colour < to + 3; colour++, from++)
        sums[colour] = (sums[colour] ?? 0) + (row[from] ?? 0);
    }
  }
}

/** Stretches samples of fewer bits over the whole range of 16. */
export function spreadTo16Bits({ samples }: Picture, bits: number): void {
  const scale = 65535 / (2 ** bits - 1);
  for (let index = 0; index < samples.length; index++)
    samples[index] = Math.round((samples[index] ?? 0) * scale);
}
