export interface Point {
  readonly x: number;
  readonly y: number;
}

/** Nine numbers, column by column, acting on points (x, y, 1). */
export type Matrix3 = ArrayLike<number>;

const SINGULAR_BELOW = 1e-9;

const isDivisor = (value: number) => Number.isFinite(value) && Math.abs(value) >= SINGULAR_BELOW;

const at = (matrix: Matrix3, row: number, column: number) => matrix[3 * column + row] ?? 0;

/** `b` acts first. */
export function mat3Multiply(a: Matrix3, b: Matrix3): Float32Array<ArrayBuffer> {
  const product = new Float32Array(9);
  for (let column = 0; column < 3; column++)
    for (let row = 0; row < 3; row++)
      product[3 * column + row] =
        at(a, row, 0) * at(b, 0, column) +
        at(a, row, 1) * at(b, 1, column) +
        at(a, row, 2) * at(b, 2, column);
  return product;
}

/** The inverse of the matrix with the rows (a, b) and (c, d), row by row; null when it has none. */
export function invertMat2(
  a: number,
  b: number,
  c: number,
  d: number,
): [number, number, number, number] | null {
  const determinant = a * d - b * c;
  if (!isDivisor(determinant)) return null;
  return [d / determinant, -b / determinant, -c / determinant, a / determinant];
}

/** Null for a point that the matrix sends to infinity. */
export function applyHomography(matrix: Matrix3, x: number, y: number): Point | null {
  const row = (index: number) => at(matrix, index, 0) * x + at(matrix, index, 1) * y + at(matrix, index, 2);
  const w = row(2);
  return isDivisor(w) ? { x: row(0) / w, y: row(1) / w } : null;
}
