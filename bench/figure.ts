/** A figure that the application holds. `npm run bench` measures each one that a file of this folder exports. */
export interface Figure {
  name: string;
  /** What the time is compared with, measured in the same run. Without it, the clock. */
  against?: string;
  /** In seconds, or in times the reference's time. */
  atMost: number;
  /** For a figure that measures something else than time, and hands it over in place of the seconds. */
  unit?: 'GB' | 'draws';
  measure: () => Promise<{ seconds: number; referenceSeconds?: number }>;
}

export async function secondsOf(work: () => unknown): Promise<number> {
  const start = performance.now();
  await work();
  return (performance.now() - start) / 1000;
}
