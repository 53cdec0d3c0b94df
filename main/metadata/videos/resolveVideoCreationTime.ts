/**
 * When a clip was begun, as the camera's own clock showed it where that is known: "2024-05-03T09:15:02+09:00".
 */
export function resolveVideoCreationTime(
  ffprobeTime: string | null | undefined,
  nikonDateTime: string | null | undefined,
  nikonTimeZone: string | null | undefined,
): string | null {
  const [, date, clock] = /^(\d{4}\D\d\d\D\d\d)\D(\d\d:\d\d:\d\d(?:\.\d+)?)/.exec(nikonDateTime ?? '') ?? [];
  if (!date || !clock || date.startsWith('0000')) return ffprobeTime || null;
  const [, hours, minutes] = /^([+-]\d\d):?(\d\d)$/.exec(nikonTimeZone ?? '') ?? [];
  const zone = hours ? `${hours}:${minutes}` : '';
  return `${date.replace(/\D/g, '-')}T${clock}${zone}`;
}
