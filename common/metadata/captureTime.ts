/** When a picture was taken, in milliseconds since 1970. A time without a zone is that of this computer. */
export function parseCreationTimeToEpochMs(text: string | null | undefined): number | null {
  const instant = text ? Date.parse(text) : Number.NaN;
  return Number.isNaN(instant) ? null : instant;
}
