/** How the numbers of a TIFF structure are stored. */
export interface ValueType {
  /** In bytes. */
  size: number;
  /**
   * `at` counts bytes from the start of the view; a value that reaches beyond its end throws a
   * RangeError.
   */
  read(from: DataView, at: number, isLittleEndian: boolean): number;
}

const BYTE: ValueType = { size: 1, read: (from, at) => from.getUint8(at) };
export const SHORT: ValueType = { size: 2, read: (from, at, order) => from.getUint16(at, order) };
export const LONG: ValueType = { size: 4, read: (from, at, order) => from.getUint32(at, order) };
/**
 * Above 2 ** 53 the conversion from bigint rounds, so larger values may not be exact.
 */
export const LONG8: ValueType = { size: 8, read: (from, at, order) => Number(from.getBigUint64(at, order)) };
const SIGNED_LONG: ValueType = { size: 4, read: (from, at, order) => from.getInt32(at, order) };

const quotientOf = ({ size, read }: ValueType): ValueType => ({
  size: size * 2,
  // The numerator comes first, and the denominator follows `size` bytes later, where `size` is
  // that of one part, not of the pair. 1 and 200 give 0.005; a denominator of zero gives an
  // infinity, or NaN for 0 / 0.
  read: (from, at, order) => read(from, at, order) / read(from, at + size, order),
});

/** By the numbers that stand for them; text and raw data count as bytes. */
export const VALUE_TYPES: Record<number, ValueType | undefined> = {
  1: BYTE,
  2: BYTE,
  3: SHORT,
  4: LONG,
  5: quotientOf(LONG),
  6: { size: 1, read: (from, at) => from.getInt8(at) },
  7: BYTE,
  8: { size: 2, read: (from, at, order) => from.getInt16(at, order) },
  9: SIGNED_LONG,
  10: quotientOf(SIGNED_LONG),
  11: { size: 4, read: (from, at, order) => from.getFloat32(at, order) },
  12: { size: 8, read: (from, at, order) => from.getFloat64(at, order) },
  13: LONG,
  16: LONG8,
  17: { size: 8, read: (from, at, order) => Number(from.getBigInt64(at, order)) },
  18: LONG8,
  129: BYTE,
};
