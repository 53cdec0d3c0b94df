/*
 * Fills a window's store with 100,000 files and their thumbnails, then times 50 batches of
 * replaced thumbnail paths, each followed by a fresh list. The limit is 8 ms a batch, 0.4 s in
 * all.
 */
import { type Figures, secondsOf } from './figure.ts';
import { openWindowStore, scannedFiles } from './windowStore.ts';

const REPORTS = 50;

export const figures = {
  thumbnailReport: {
    name: '50 reports of 200 thumbnails at 100,000 files',
    atMost: 0.008 * REPORTS,
    async measure() {
      const { store, showList } = await openWindowStore();
      const files = scannedFiles(100_000);
      store.addFiles(files);
      const made = files.map(({ filePath }, number) => ({
        filePath,
        thumbPath: `/thumbnails/${number}.jpg`,
      }));
      store.setThumbnails(made);
      showList();

      // The added `?` makes each path differ from the stored one, so every report brings a change.
      const remade = made.map(({ filePath, thumbPath }) => ({ filePath, thumbPath: `${thumbPath}?` }));
      const seconds = await secondsOf(() => {
        for (let start = 0; start < REPORTS * 200; start += 200) {
          store.setThumbnails(remade.slice(start, start + 200));
          showList();
        }
      });
      return { value: seconds };
    },
  },
} satisfies Figures;
