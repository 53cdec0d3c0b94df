import { ExportModal } from './ExportModal.tsx';
import { closeExport, useExportTargets } from './openExport.ts';

/** Mounted once in the main window; shows the dialog that `openExport` asks for. */
export function ExportDialog() {
  const filePaths = useExportTargets();
  return filePaths && <ExportModal filePaths={filePaths} onClose={closeExport} />;
}
