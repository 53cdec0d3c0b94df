// For tests: a library, a folder to export to, a user who answers questions from a list, and small pictures.
import { execFileSync, spawnSync } from 'node:child_process';
import { mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import sharp from 'sharp';
import { afterEach, beforeEach, vi } from 'vitest';
import type { ExifSourceMetadata } from '../../../common/export/exportFile.ts';
import { realProgramSystem, setProgramSystem } from '../../programs/index.ts';
import { openLibrary, setCachedEntry } from '../../store/index.ts';
import { seen } from '../../store/testing/exampleRecords.ts';
import { withTemporaryUserData } from '../../store/testing/temporaryLibrary.ts';
import { userDataFolder } from '../../userDataFolder.ts';
import type { ExportHost, MessageBox } from '../exportHost.ts';

export const hasExiftool = spawnSync('exiftool', ['-ver']).status === 0;

export const out = (...names: string[]) => path.join(userDataFolder(), 'out', ...names);
export const exportedNames = () => readdirSync(out()).toSorted();

/** The texts of the buttons that the user will press; null when there is no window to ask in. */
export const answers: (string | null)[] = [];
export const questions: MessageBox[] = [];

export const hostOn = (platform: NodeJS.Platform): ExportHost => ({
  platform,
  systemProgramFolder: userDataFolder(),
  picturesFolder: userDataFolder(),
  async ask(box) {
    questions.push(box);
    const answer = answers.shift();
    if (answer === undefined) throw new Error(`Nobody answers: ${box.message}`);
    return answer === null ? null : box.buttons.indexOf(answer);
  },
  tell: vi.fn(),
  chooseOutputFolder: vi.fn(),
  chooseTarget: vi.fn(),
  openWebPage: vi.fn(async () => {}),
  keepExporting: vi.fn(),
});

/** exiftool counts as missing, until a test calls `allowExiftool`. */
export function withExportFolder(): void {
  withTemporaryUserData();
  beforeEach(() => {
    openLibrary();
    mkdirSync(out());
    answers.length = 0;
    questions.length = 0;
    setProgramSystem({
      ...realProgramSystem,
      isProgram: (filePath) => !filePath.includes('exiftool') && realProgramSystem.isProgram(filePath),
    });
  });
  afterEach(() => {
    setProgramSystem(realProgramSystem);
    vi.restoreAllMocks();
  });
}

export const allowExiftool = () => setProgramSystem(realProgramSystem);

export const cameraData: ExifSourceMetadata = {
  cameraMake: 'NIKON CORPORATION',
  cameraModel: 'NIKON Z 8',
  serialNumber: '6001234',
  lensModel: 'NIKKOR Z 24-70mm f/2.8 S',
  focalLength: '24 mm',
  focalLength35mm: '36.6 mm',
  creationTime: '2024-05-01T10:20:30.120+0900',
  iso: '400',
  aperture: 'f/2.8',
  exposureTime: '1/250',
  latitude: 35.6586,
  longitude: -33.5,
  orientation: 6,
};

/** A file whose metadata the library knows. */
export function original(filePath: string, content: Buffer | string = 'raw data'): string {
  writeFileSync(filePath, content);
  setCachedEntry(seen(filePath, { metadata: JSON.stringify(cameraData) }));
  return filePath;
}

export const jpegOf = (background: string) =>
  sharp({ create: { width: 48, height: 32, channels: 3, background } })
    .jpeg()
    .toBuffer();

/** What exiftool reads, with numbers as numbers. `Validate` is "0 0 0" when it has nothing to complain of. */
export function tagsOf(file: Buffer): Record<string, unknown> {
  const args = ['-j', '-n', '-validate', '-warning', '-all', '-'];
  return JSON.parse(execFileSync('exiftool', args, { input: file, encoding: 'utf8' }))[0];
}
