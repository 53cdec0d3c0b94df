/** Keeps the main window in step with the player and the preview window. */
export { followPlayer } from './followPlayer.ts';
export { followSelection } from './followSelection.ts';
