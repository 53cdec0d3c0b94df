// The application adds switches for the browser while it loads, which is late: the browser takes longest to start.
// So it starts with those of the last time, and once more in the rare case that they have changed.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import type { Switch } from './commandLine.ts';

const folder = path.join(import.meta.dirname, '../node_modules/.cache/local-shell');
const fileOf = (application: string) =>
  path.join(folder, `${encodeURIComponent(application).slice(-200)}.json`);

/** None when this application has not run here. */
export function rememberedSwitches(application: string): Switch[] {
  try {
    return JSON.parse(readFileSync(fileOf(application), 'utf8'));
  } catch {
    return [];
  }
}

export function rememberSwitches(application: string, switches: readonly Switch[]): void {
  try {
    mkdirSync(folder, { recursive: true });
    writeFileSync(fileOf(application), JSON.stringify(switches));
  } catch {
    // The next start takes longer, that is all.
  }
}
