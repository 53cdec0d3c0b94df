/** The main window. The preview window has the same bar across its top. */
export { TitleBar } from './TitleBar.tsx';
export { WorkspaceCycleButton } from './workspaces/index.ts';
