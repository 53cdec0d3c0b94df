/** As records hold it: the time at the camera, without a zone. */
const WALL_TIME = /^(\d{4}-\d\d-\d\d)[ T](\d\d:\d\d:\d\d(?:\.\d{1,6})?)$/;

/** When a picture was taken, in milliseconds since 1970. A time without a zone is that of this computer. */
export function parseCreationTimeToEpochMs(text: string | null | undefined): number | null {
  if (!text) return null;
  const instant = Date.parse(text.replace(WALL_TIME, '$1T$2'));
  return Number.isNaN(instant) ? null : instant;
}
