/** The metadata panel, the status bar and the banner for failed scans. */
export { autoLoadSelectedMetadata } from './autoLoadSelectedMetadata.ts';
export { MetaPanel } from './MetaPanel.tsx';
export { ScanRecoveryBanner } from './ScanRecoveryBanner.tsx';
export { ExportStatus, StatusBar } from './StatusBar.tsx';
export { useMovingRoot } from './useMovingRoot.ts';
