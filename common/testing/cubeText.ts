type Color = readonly [red: number, green: number, blue: number];

/** A .cube file that does to each colour what `grade` does. */
export function cubeText(size: number, grade: (...color: Color) => Color): string {
  const along = (index: number, stride: number) => (Math.floor(index / stride) % size) / (size - 1);
  const points = Array.from({ length: size ** 3 }, (_, index) =>
    grade(along(index, 1), along(index, size), along(index, size ** 2))
      .map((value) => value.toFixed(6))
      .join(' '),
  );
  return [`LUT_3D_SIZE ${size}`, ...points, ''].join('\n');
}
