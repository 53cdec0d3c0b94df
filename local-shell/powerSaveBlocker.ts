import type { PowerSaveBlocker } from 'electron';

const held = new Set<number>();
let lastId = 0;

/** The machine of a developer goes to sleep as it likes. */
export const powerSaveBlocker = {
  start() {
    held.add(++lastId);
    return lastId;
  },
  stop: (id) => held.delete(id),
  isStarted: (id) => held.has(id),
} satisfies PowerSaveBlocker;
