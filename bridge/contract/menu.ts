import { notice, request, signal } from './kinds.ts';

export const applicationMenu = {
  refreshAppMenu: request<[], void>('refresh-app-menu'),
  setTimeEditMenuEnabled: notice<[enabled: boolean]>('set-time-edit-menu-enabled'),
  setGpxImportMenuEnabled: notice<[enabled: boolean]>('set-gpx-import-menu-enabled'),
};

/** Menu items that open something in the main window. */
export const menuCommands = {
  onOpenSettings: signal('open-settings'),
  onOpenTimeEdit: signal('open-time-edit'),
  onOpenGpxImport: signal('open-gpx-import'),
  onOpenAcknowledgements: signal('open-acknowledgements'),
  /** Never pushed: workspaces are saved in the dialog that manages them. */
  onOpenWorkspaceSave: signal('open-workspace-save'),
  onOpenWorkspaceManage: signal('open-workspace-manage'),
  onOpenCustomTags: signal('open-custom-tags'),
};
