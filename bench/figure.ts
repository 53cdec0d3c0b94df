/** A figure that the application holds. */
export interface Figure {
  name: string;
  /** Names the reference that the value is compared with. It is measured in the same run. */
  against?: string;
  /** With a reference, in multiples of it. */
  atMost: number;
  /** Left out, the value is in seconds. */
  unit?: 'GB' | 'draws';
  measure: () => Promise<{ value: number; reference?: number }>;
}

/**
 * What a file of this folder exports as `figures`. `npm run bench` measures all of them, or those whose keys it is given.
 * Figures of one run stand in one file.
 */
export type Figures = Record<string, Figure>;

export async function secondsOf(work: () => unknown): Promise<number> {
  const start = performance.now();
  await work();
  return (performance.now() - start) / 1000;
}
