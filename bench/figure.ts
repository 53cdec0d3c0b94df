/** A measured value, such as a duration, and the limit that it must keep. */
export interface Figure {
  name: string;
  /** Names the reference that the value is compared with. It is measured in the same run. */
  against?: string;
  /** The limit: in multiples of the reference if there is one, otherwise in `unit`. */
  atMost: number;
  /** Seconds when missing. */
  unit?: 'GB' | 'draws' | '%';
  measure: () => Promise<{ value: number; reference?: number }>;
}

/**
 * The figures that a file of this folder exports under the name `figures`. `npm run bench` measures all figures, or
 * only those whose keys are its arguments. Figures that share a run of the application are in one file.
 */
export type Figures = Record<string, Figure>;

export async function secondsOf(work: () => unknown): Promise<number> {
  const start = performance.now();
  await work();
  return (performance.now() - start) / 1000;
}
