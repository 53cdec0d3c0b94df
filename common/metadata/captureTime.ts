/** What the camera's clock showed: some clips name its zone behind the time. */
export const withoutZone = (time: string) => time.replace(/[+-]\d\d:?\d\d$/, '');

/**
 * When a picture was taken, in milliseconds since 1970. The camera's clock counts as one of this computer's zone, also for a
 * clip that names another: so it stays with the stills of its minute. Only a time in UTC is that very moment.
 */
export function parseCreationTimeToEpochMs(text: string | null | undefined): number | null {
  const instant = text ? Date.parse(withoutZone(text)) : Number.NaN;
  return Number.isNaN(instant) ? null : instant;
}
