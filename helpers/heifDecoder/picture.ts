export interface Picture {
  width: number;
  height: number;
  /** Red, green and blue of each pixel, without gaps between the rows. */
  samples: Uint8Array | Uint16Array;
}

/**
 * Makes one pixel, their average, of each square of `factor` by `factor` pixels. A last incomplete row or column is
 * dropped.
 */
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

/** Takes red, green, blue and opacity of each pixel, and works in their memory. */
export function laidOnWhite({ width, height, samples }: Picture, white: number): Picture {
  const count = width * height;
  for (let pixel = 0; pixel < count; pixel++) {
    const opacity = (samples[pixel * 4 + 3] ?? 0) / white;
    for (let channel = 0; channel < 3; channel++)
      samples[pixel * 3 + channel] = Math.round(
        (samples[pixel * 4 + channel] ?? 0) * opacity + white * (1 - opacity),
      );
  }
  return { width, height, samples: samples.subarray(0, count * 3) };
}

/** Carries out an EXIF orientation. */
export function turned({ width, height, samples }: Picture, orientation: number): Picture {
  const last = { column: width - 1, row: (height - 1) * width };
  // In the samples as they were: where the first pixel comes from, and how far on the next column and the next row are.
  const [first = 0, right = 1, down = width] =
    {
      2: [last.column, -1, width],
      3: [last.row + last.column, -1, -width],
      4: [last.row, 1, -width],
      5: [0, width, 1],
      6: [last.row, -width, 1],
      7: [last.row + last.column, -width, -1],
      8: [last.column, width, -1],
    }[orientation] ?? [];
  const size = orientation > 4 ? { width: height, height: width } : { width, height };
  const upright = samples.slice();
  let to = 0;
  for (let y = 0; y < size.height; y++) {
    for (let x = 0; x < size.width; x++) {
      const from = 3 * (first + x * right + y * down);
      for (let channel = 0; channel < 3; channel++) upright[to++] = samples[from + channel] ?? 0;
    }
  }
  return { ...size, samples: upright };
}
