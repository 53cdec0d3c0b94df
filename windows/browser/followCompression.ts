import { combineDisposers } from '../../common/base/combineDisposers.ts';
import type { Translate } from '../i18n/index.ts';
import { useFileStore } from '../state/index.ts';
import { showToast } from '../ui/index.ts';

/** Shows how far the compression of the thumbnail cache is, and what it came to. Returns its cleanup. */
export function followCompression(t: Translate): () => void {
  const { setCompressing, setCompressProgress } = useFileStore.getState();
  return combineDisposers([
    window.vexaAPI.onCompressThumbnailProgress(setCompressProgress),
    window.vexaAPI.onCompressThumbnailComplete((outcome) => {
      setCompressing(false);
      setCompressProgress(null);
      showToast({ text: t('app.settings.maintenance.compressDone', outcome) });
    }),
  ]);
}
