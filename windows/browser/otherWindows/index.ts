/**
 * Keeps the main window in step with the player and the preview window. Selections travel both ways, so one that was
 * sent before the other window had heard of the last step is outdated, and must be ignored.
 */
export { followPlayer } from './followPlayer.ts';
export { followSelection } from './followSelection.ts';
