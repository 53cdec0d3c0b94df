import { spawnSync } from 'node:child_process';
import { meanBy } from 'es-toolkit';
import { queueOfTen, timeDarktable } from './exportRun.ts';
import type { Figure } from './figure.ts';

/** Debian has it in the package of that name. */
const hasDarktable = spawnSync('darktable-cli', ['--version']).status === 0;

export const figure: Figure = {
  name: 'An item in an export queue of ten',
  ...(hasDarktable
    ? { against: 'darktable-cli', atMost: 0.67 }
    : { against: 'the longer of decoding, and drawing and writing', atMost: 1.2 }),
  async measure() {
    const { bare, items } = await queueOfTen();
    // Nothing can be decoded ahead for the first.
    const seconds = meanBy(items.slice(1), (item) => item.seconds);
    const longestStep = Math.max(bare.decode, bare.draw + bare.encode + bare.write);
    return { seconds, referenceSeconds: hasDarktable ? await timeDarktable() : longestStep };
  },
};
