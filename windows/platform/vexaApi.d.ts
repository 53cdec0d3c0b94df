import type { VexaApi } from '../../bridge/contract/index.ts';

declare global {
  interface Window {
    /** Every operation and event of the main process. The preload puts it there before the page's own scripts. */
    readonly vexaAPI: VexaApi;
  }
}
