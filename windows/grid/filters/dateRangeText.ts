/** Both days, or what there is of them, as month and day. Days are given as YYYY-MM-DD. */
export function dateRangeText(from: string | null, to: string | null): string {
  const day = (date: string | null) => date?.split('-').slice(1).map(Number).join('/') ?? '';
  return `${day(from)} - ${day(to)}`.trim();
}
