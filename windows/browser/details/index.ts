/** What the main window tells: about the selected file, about the library, and about scans that went wrong. */
export { keepSelectedKnown } from './keepSelectedKnown.ts';
export { MetadataPanel } from './MetadataPanel.tsx';
export { ScanRecoveryBanner } from './ScanRecoveryBanner.tsx';
export { StatusBar } from './StatusBar.tsx';
