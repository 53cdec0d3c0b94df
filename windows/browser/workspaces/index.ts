export { WorkspaceCycleButton } from './WorkspaceCycleButton.tsx';
export { WorkspaceManager } from './WorkspaceManager.tsx';
