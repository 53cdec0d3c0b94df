import { getSetting, setSetting } from '../store/index.ts';

const KEY = 'show-jpeg-sidecars';

/** Whether the user wants to see the JPEG that a camera writes beside a RAW still. */
export const getShowJpegSidecars = () => getSetting(KEY) === 'true';

/** Each folder follows with its next scan. */
export const setShowJpegSidecars = (enabled: boolean) => setSetting(KEY, String(enabled));
