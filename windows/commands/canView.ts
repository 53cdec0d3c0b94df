import { isBuilt } from '../../bridge/contract/index.ts';
import type { MediaType } from '../../common/library/mediaFile.ts';

/** Whether this build can show a file large. A viewer that shows nothing would only cover the grid. */
export const canView = (mediaType: MediaType) =>
  isBuilt(mediaType === 'movie' ? 'openNativeVideoPlayer' : 'openPreviewWindow');

/** Whether this build can develop stills. */
export const canEdit = () => isBuilt('editmodeGetDisplayMetrics');
