/**
 * The two panels that take stills from a clip, and the sending of clips to DaVinci Resolve. RAW clips can only be read
 * by Resolve, all others by ffmpeg too. A run goes on when its panel is closed.
 */
export { FrameExtractModal } from './builtIn/FrameExtractPanel.tsx';
export { DaVinciExtractModal } from './davinci/DaVinciExtractPanel.tsx';
export { isSendingToDaVinci, sendToDaVinci } from './sendToDaVinci.ts';
