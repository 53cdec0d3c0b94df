/** What the viewer hands to the editor. */
export interface EditModeProps {
  /** A display path. It changes while the editor stays open. */
  filePath: string;
  /** As "6000x4000", turned as the pixels of the editor's preview are. */
  originalResolution: string | null;
  /** The editor saves before it calls either. */
  onClose: () => void;
  onBackToThumbnails: () => void;
}

declare global {
  /** Set while the editor is open. Saves its edit and makes its pictures; answers whether the edit was saved. */
  var __kivomaFlushEdit: (() => Promise<boolean>) | undefined;
  /** The same without the pictures. */
  var __kivomaFlushEditForExport: (() => Promise<boolean>) | undefined;
}
