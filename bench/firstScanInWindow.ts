/*
 * Feeds 100,000 scanned files to a window's store in 40 batches and shows the list after each.
 * Making the store and the files is not timed.
 */
import { type Figures, secondsOf } from './figure.ts';
import { openWindowStore, scannedFiles } from './windowStore.ts';

/** So many files come together while a window collects them. */
const FILES_AT_ONCE = 2500;

export const figures = {
  firstScanInWindow: {
    name: "A window's work for a first scan of 100,000 files",
    atMost: 5,
    async measure() {
      const { store, showList } = await openWindowStore();
      const files = scannedFiles(100_000);
      const seconds = await secondsOf(() => {
        for (let start = 0; start < files.length; start += FILES_AT_ONCE) {
          // Showing the list within the loop makes every batch pay for the list as it has grown so
          // far.
          store.addFiles(files.slice(start, start + FILES_AT_ONCE));
          showList();
        }
      });
      return { value: seconds };
    },
  },
} satisfies Figures;
