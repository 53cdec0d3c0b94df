// What cameras and programs write for a lens: its name, only what it can do, or nonsense.

const SHORTEST_MM = 0.5;
const LONGEST_MM = 6000;
const NARROWEST_APERTURE = 100;

const isFocalLength = (length: number) => length >= SHORTEST_MM && length <= LONGEST_MM;
const isAperture = (fNumber: number) => fNumber > 0 && fNumber < NARROWEST_APERTURE;

/** A lens by what it can do: "24-70mm f/2.8". Null for focal lengths that no lens has. */
export function lensRange(limits: number[]): string | null {
  // What the lens doesn't report is stored as a division by zero.
  const [short = 0, long = 0, wide = 0, narrow = 0] = limits.map((limit) =>
    Number.isFinite(limit) ? Number(limit.toFixed(limit < 1 ? 2 : 1)) : 0,
  );
  if (!isFocalLength(short) || (long !== 0 && (long < short || !isFocalLength(long)))) return null;
  const lengths = `${range(short, long)}mm`;
  return isAperture(wide) ? `${lengths} f/${range(wide, isAperture(narrow) ? narrow : 0)}` : lengths;
}

const range = (from: number, to: number) => (to > from ? `${from}-${to}` : `${from}`);

/** With the marks that Nikon's and Sony's cameras add: "50mm f/1.8 D", "DT 18-55mm F3.5-5.6 SAM". */
const RANGE = /^(DT )?[\d. -]+mm( f\/?[\d.-]+)?( (1|MF|E|G|D|VR|AF-P|FT-1|SAM|SSM|ZA|Macro))*$/i;

/** Whether the text says only what a lens can do, which lenses of several makers have in common. */
export const isLensRange = (text: string) => RANGE.test(text);

/**
 * The name of a lens, without runs of decimals. Null for a bare number, for a list of possible makers, and for a focal
 * length that no lens has.
 */
export function soundLensName(text: string | null | undefined): string | null {
  if (!text || !/\p{L}/u.test(text)) return null;
  if (/ or .*Lens \(/.test(text)) return null;
  const length = /(?<![\d.])(\d+(?:\.\d+)?) ?mm/.exec(text)?.[1];
  if (length !== undefined && !isFocalLength(Number(length))) return null;
  return text.replace(/\d+\.\d{3,}/g, (number) => String(Number(Number(number).toFixed(2))));
}
