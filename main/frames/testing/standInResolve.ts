// For tests: a real Python finds the module beside this file in place of DaVinci Resolve's.
import { spawnSync } from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import sharp from 'sharp';

export const hasPython = spawnSync('python3', ['--version']).status === 0;

/** The stand-in keeps its files in the folder. */
export const standInResolve = (folder: string) => ({
  env: { PYTHONPATH: import.meta.dirname, PYTHONDONTWRITEBYTECODE: '1', STAND_IN_RESOLVE: folder },

  /** Says how things stand in Resolve, and forgets the calls so far. */
  async set(scene: object): Promise<void> {
    writeFileSync(path.join(folder, 'scene.json'), JSON.stringify(scene));
    writeFileSync(path.join(folder, 'calls.jsonl'), '');
    await sharp({ create: { width: 96, height: 64, channels: 3, background: '#c86432' } })
      .toColourspace('rgb16')
      .tiff({ compression: 'none' })
      .toFile(path.join(folder, 'frame.tif'));
  },

  /** The calls whose names match, each with its arguments. */
  calls(name: RegExp): string[][] {
    const lines = readFileSync(path.join(folder, 'calls.jsonl'), 'utf8').split('\n').filter(Boolean);
    return lines.map((line): string[] => JSON.parse(line)).filter(([called = '']) => name.test(called));
  },
});
