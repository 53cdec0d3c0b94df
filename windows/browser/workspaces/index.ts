/** Choosing and arranging workspaces. */
export { WorkspaceCycleButton } from './WorkspaceCycleButton.tsx';
export { WorkspaceManager } from './WorkspaceManager.tsx';
