/**
 * Choosing and arranging workspaces. The main process stores them and moves the windows. While the application has a
 * single window, there is nothing to arrange, and the button for them is missing.
 */
export { WorkspaceCycleButton } from './WorkspaceCycleButton.tsx';
export { WorkspaceManager } from './WorkspaceManager.tsx';
