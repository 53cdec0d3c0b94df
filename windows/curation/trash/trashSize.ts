const KIB = 1024;
const MIB = KIB ** 2;
const GIB = KIB ** 3;

/** As in "1.5 GB", "12 MB" or "300 KB". */
export function trashSize(bytes: number): string {
  if (bytes > GIB) return `${(bytes / GIB).toFixed(1)} GB`;
  return bytes > MIB ? `${Math.round(bytes / MIB)} MB` : `${Math.round(bytes / KIB)} KB`;
}
