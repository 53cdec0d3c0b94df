/** The two panels that take stills from a clip, and the sending of clips to DaVinci Resolve. */
export { FrameExtractModal } from './builtIn/FrameExtractPanel.tsx';
export { DaVinciExtractModal } from './davinci/DaVinciExtractPanel.tsx';
export { isSendingToDaVinci, sendToDaVinci } from './sendToDaVinci.ts';
