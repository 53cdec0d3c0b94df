/**
 * The details panel, the status bar and the banner for failed scans. `detailTable.ts` lists the rows of the panel, and
 * `statusItems.ts` the items of the bar. The viewer, the editor and the phone list details of their own.
 */
export { autoLoadSelectedMetadata } from './autoLoadSelectedMetadata.ts';
export { MetaPanel } from './MetaPanel.tsx';
export { ScanRecoveryBanner } from './ScanRecoveryBanner.tsx';
export { ExportStatus, StatusBar } from './StatusBar.tsx';
export { useMovingRoot } from './useMovingRoot.ts';
