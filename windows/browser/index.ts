/**
 * The main window: its layout, its side panels, and the work that it does while it is open. `useMainWindow.ts` lists
 * that work; each entry starts one thing and returns its cleanup. The preview window has the same title bar.
 */
export { TitleBar } from './TitleBar.tsx';
export { WorkspaceCycleButton } from './workspaces/index.ts';
