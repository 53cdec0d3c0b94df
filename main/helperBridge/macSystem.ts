/** All that the services of macOS ask the system. */
interface MacSystem {
  /** Such as "26.0.1"; empty when it is not known. */
  version: string;
  homeFolder: string;
}

/** Set by the start, so that no unit test on a Mac reaches its iCloud Drive. */
let system: MacSystem | null = null;

/** Null on other systems. */
export const macSystem = () => system;

export function setMacSystem(replacement: MacSystem | null): void {
  system = replacement;
}

const TAHOE = 26;

/** The first version whose Apple Intelligence is open to applications. */
export const isMacOSTahoeOrLater = () => Number.parseInt(system?.version ?? '', 10) >= TAHOE;
