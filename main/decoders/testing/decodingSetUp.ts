import { writeFileSync } from 'node:fs';
import path from 'node:path';
import { afterEach, beforeEach, vi } from 'vitest';
import type { Page } from '../../../bridge/main/index.ts';
import { type ProgramName, realProgramSystem, setProgramSystem } from '../../programs/index.ts';
import { openLibrary, raw16SessionCache } from '../../store/index.ts';
import { withTemporaryUserData } from '../../store/testing/temporaryLibrary.ts';
import { userDataFolder } from '../../userDataFolder.ts';
import { shutdownNikonWorker } from '../nikon/sdkHelper.ts';
import { installStandIns, type StandIns } from './standIns.ts';

/** Each test gets an empty library, an empty decode cache and no helper program of a maker. */
export function withDecoding(): void {
  // Vitest runs beforeEach hooks in order and afterEach hooks in reverse, so what this registers
  // is set up before the library opens and cleared up after the worker has ended.
  withTemporaryUserData();
  beforeEach(() => {
    openLibrary();
    raw16SessionCache.clearAll();
    setProgramSystem(realProgramSystem);
    vi.spyOn(console, 'warn').mockImplementation(() => {});
  });
  afterEach(shutdownNikonWorker);
}

export function withStandIns(...programs: ProgramName[]): StandIns {
  const standIns = installStandIns(path.join(userDataFolder(), 'programs'), programs);
  standIns.use();
  return standIns;
}

export function fileNamed(name: string, content: Uint8Array | string = 'sensor data'): string {
  const filePath = path.join(userDataFolder(), name);
  writeFileSync(filePath, content);
  return filePath;
}

export const examplePage = (): Page => ({ id: 1, kind: 'main', isDestroyed: () => false, send() {} });
