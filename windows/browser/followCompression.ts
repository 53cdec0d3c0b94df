import type { Translate } from '../i18n/index.ts';
import { useFileStore } from '../state/index.ts';
import { showToast } from '../ui/index.ts';

/** Shows how far the compression of the thumbnail cache is, and what it came to. Returns what ends it. */
export function followCompression(t: Translate): () => void {
  const { setCompressing, setCompressProgress } = useFileStore.getState();
  const endings = [
    window.vexaAPI.onCompressThumbnailProgress(setCompressProgress),
    window.vexaAPI.onCompressThumbnailComplete((outcome) => {
      setCompressing(false);
      setCompressProgress(null);
      showToast({ text: t('app.settings.maintenance.compressDone', outcome) });
    }),
  ];
  return () => {
    for (const end of endings) end();
  };
}
