/** A figure that the application holds. `npm run bench` measures each one that a file of this folder exports. */
export interface Figure {
  name: string;
  /** Names the reference that the time is compared with. It is measured in the same run. */
  against?: string;
  /** In seconds; with a reference, in multiples of its time. */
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
