import { type Page, sendTo } from '../../bridge/main/index.ts';
import { forEachConcurrent } from '../../common/base/forEachConcurrent.ts';
import { readDisplayMemoryBudgetProfile } from '../store/index.ts';
import { announceThumbnail } from './shownThumbnail.ts';
import { renewThumbnail } from './thumbnails.ts';

const PROGRESS_STEP = 25;

/** Makes the thumbnails of these files anew from the files themselves. */
export async function regenerateThumbnails(page: Page, filePaths: readonly string[]): Promise<void> {
  const total = filePaths.length;
  let current = 0;
  const sendProgress = () => total > 0 && sendTo(page, 'onRegenerateThumbnailsProgress', { current, total });

  sendProgress();
  const { thumbnailBatchConcurrency } = readDisplayMemoryBudgetProfile();
  await forEachConcurrent(thumbnailBatchConcurrency, filePaths, async (filePath) => {
    announceThumbnail(filePath, await renewThumbnail(filePath));
    current++;
    if (current % PROGRESS_STEP === 0 || current === total) sendProgress();
  });
  sendProgress();
  sendTo(page, 'onRegenerateThumbnailsComplete');
}
