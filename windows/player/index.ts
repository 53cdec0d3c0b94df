/** The player's page, which draws clips in a process of its own. What it draws with also serves the panel for stills. */
export { createScreen, type Picture, type Screen } from './screen.ts';
export { seekVideo } from './seekVideo.ts';
