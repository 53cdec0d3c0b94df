/** As records have it. A fraction up to a quarter of a second, else seconds: "1/250", "0.5s". */
export function exposureTime(seconds: number): string | null {
  if (seconds <= 0) return null;
  return seconds < 0.25001 ? `1/${Math.round(1 / seconds)}` : `${Number(seconds.toFixed(1))}s`;
}

/** A record's "1/250" or "30s" as lists show it, all with the same unit: "1/250 s", "30 s". */
export const formatExposureTime = (exposureTime: string) =>
  `${exposureTime.trim().replace(/\s*(s|sec|秒)$/i, '')} s`;
