import { homedir } from 'node:os';

/** All that the services of macOS ask the system. */
export interface MacSystem {
  /** Such as "26.0.1"; empty when it is not known. */
  version: string;
  homeFolder: string;
}

let system: MacSystem | null =
  process.platform === 'darwin'
    ? // The version is known inside Electron only.
      { version: process.getSystemVersion?.() ?? '', homeFolder: homedir() }
    : null;

/** Null on other systems. */
export const macSystem = () => system;

export function setMacSystem(replacement: MacSystem | null): void {
  system = replacement;
}

const TAHOE = 26;

/** The first version whose Apple Intelligence is open to applications. */
export const isMacOSTahoeOrLater = () => Number.parseInt(system?.version ?? '', 10) >= TAHOE;
