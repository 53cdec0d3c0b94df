/** The texts of a record, as they are shown. */

/** A fraction up to a quarter of a second, else seconds: "1/250", "0.5s". */
export function exposureTime(seconds: number): string | null {
  if (seconds <= 0) return null;
  return seconds < 0.25001 ? `1/${Math.round(1 / seconds)}` : `${decimals(seconds, 1)}s`;
}

export const aperture = (fNumber: number) =>
  fNumber > 0 ? `f/${decimals(fNumber, fNumber < 1 ? 2 : 1)}` : null;

export const millimetres = (length: number) => (length > 0 ? `${decimals(length, 1)} mm` : null);

export const metres = (distance: number) => (distance > 0 ? `${decimals(distance, 4)} m` : null);

/** At most so many, without trailing zeros. */
export const decimals = (value: number, most: number) => String(Number(value.toFixed(most)));

/** A lens by what it can do: "24-70mm f/2.8". */
export function lensRange(limits: number[]): string | null {
  // What the lens doesn't report is stored as a division by zero.
  const [short = 0, long = 0, wide = 0, narrow = 0] = limits.map((limit) =>
    Number.isFinite(limit) ? limit : 0,
  );
  if (!(short > 0)) return null;
  return wide > 0 ? `${range(short, long)}mm f/${range(wide, narrow)}` : `${range(short, long)}mm`;
}

const range = (from: number, to: number) => (to > from ? `${from}-${to}` : `${from}`);
