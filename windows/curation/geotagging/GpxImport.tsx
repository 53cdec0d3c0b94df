import { useEffect } from 'react';
import { GpxImportModal } from './GpxImportModal.tsx';
import { closeGpxImport, openGpxImport, useIsGpxImportOpen } from './openGpxImport.ts';

/** Mounted once in the main window; shows the dialog when it is opened. */
export function GpxImport() {
  const isOpen = useIsGpxImportOpen();
  useEffect(() => window.vexaAPI.onOpenGpxImport(openGpxImport), []);
  return isOpen && <GpxImportModal onClose={closeGpxImport} />;
}
