import { existsSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { afterEach, beforeEach, expect, vi } from 'vitest';
import type { Page } from '../../../bridge/main/index.ts';
import { setProgramSystem, withProgramsOf } from '../../programs/index.ts';
import { openLibrary } from '../../store/index.ts';
import { withTemporaryUserData } from '../../store/testing/temporaryLibrary.ts';
import { userDataFolder } from '../../userDataFolder.ts';
import { setMacSystem } from '../macSystem.ts';
import { installStandInHelpers, type StandInHelpers } from './standInHelpers.ts';

/** How often the process monitor has recorded an event. */
export function recorded(event: string): number {
  const log = path.join(userDataFolder(), 'process-monitor.log');
  return existsSync(log) ? readFileSync(log, 'utf8').split(`"event":"${event}"`).length - 1 : 0;
}

/** For tests: each gets a library on a Mac with both helpers, and a window. `stop` ends the helper that it has used. */
export function withMac(stop: () => void) {
  let helpers: StandInHelpers;
  const pushed: [channel: string, payload: unknown][] = [];
  const page: Page = {
    id: 1,
    kind: 'main',
    isDestroyed: () => false,
    send: (channel, payload) => void pushed.push([channel, payload]),
  };
  withTemporaryUserData();
  beforeEach(() => {
    openLibrary();
    pushed.length = 0;
    helpers = installStandInHelpers(path.join(userDataFolder(), 'programs'));
    setProgramSystem(withProgramsOf(helpers.folder));
    setMacSystem({ version: '26.0.1', homeFolder: userDataFolder() });
  });
  afterEach(async () => {
    stop();
    // The record of a late exit would bring the folder back.
    await eventually(() => expect(recorded('exit')).toBe(recorded('launch-request')));
  });
  return {
    page,
    pushed,
    get helpers() {
      return helpers;
    },
  };
}

/** A busy machine takes its time. */
export const eventually = (assertion: () => void) => vi.waitFor(assertion, { timeout: 15_000, interval: 10 });
