/*
 * Reads the metadata of the sample stills, repeated 30 times to make a long list, and compares the
 * time with that of one exiftool process for the same list. Six readers share the work.
 */
import { execFileSync } from 'node:child_process';
import { globSync } from 'node:fs';
import { sampleMedia } from '../common/testing/sampleMedia.ts';
import { readStillMetadata } from '../main/metadata/stills/index.ts';
import { type Figures, secondsOf } from './figure.ts';

const samples = sampleMedia();
/** Enough for a card of a thousand pictures. */
const rounds = 30;
const atOnce = 6;

export const figures = {
  readStills: {
    name: 'Read the metadata of RAW stills and JPEGs',
    against: 'exiftool -fast2',
    atMost: 0.1,
    async measure() {
      const stills = globSync(`${samples}/{raw,jpeg}/*.{jpg,nef,nrw,arw,dng,raf,cr3,cr2,orf,rw2,pef}`);
      if (stills.length === 0) throw new Error(`There are no stills in ${samples}`);
      const folder = Array.from({ length: rounds }, () => stills).flat();
      // The output for the whole list comes back at once, and execFileSync throws when it exceeds
      // maxBuffer, so this allows 256 MiB.
      const reference = await secondsOf(() =>
        execFileSync('exiftool', ['-q', '-fast2', '-json', ...folder], { maxBuffer: 2 ** 28 }),
      );
      // One iterator serves all readers: each takes the next path when it has finished its last,
      // so no entry is read twice and a slow file holds up one reader only.
      const waiting = folder.values();
      const readWaiting = async () => {
        for (const still of waiting) await readStillMetadata(still);
      };
      const seconds = await secondsOf(() => Promise.all(Array.from({ length: atOnce }, readWaiting)));
      return { value: seconds, reference };
    },
  },
} satisfies Figures;
