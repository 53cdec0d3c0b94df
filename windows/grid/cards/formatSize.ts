const MIB = 2 ** 20;
const GIB = 2 ** 30;

/** The size of a file as its card has room for it: 1.5GB, 52MB. */
export function formatSize(bytes: number): string {
  return bytes >= GIB ? `${(bytes / GIB).toFixed(1)}GB` : `${Math.round(bytes / MIB)}MB`;
}
