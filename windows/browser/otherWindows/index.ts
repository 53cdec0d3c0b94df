export { followPlayer } from './followPlayer.ts';
export { followSelection } from './followSelection.ts';
