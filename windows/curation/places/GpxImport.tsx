import { useEffect } from 'react';
import { GpxImportModal } from './GpxImportModal.tsx';
import { closeGpxImport, openGpxImport, useIsGpxImportOpen } from './openGpxImport.ts';

/** Stands once in the main window, and shows the dialog when it is asked for. */
export function GpxImport() {
  const isOpen = useIsGpxImportOpen();
  useEffect(() => window.vexaAPI.onOpenGpxImport(openGpxImport), []);
  return isOpen && <GpxImportModal onClose={closeGpxImport} />;
}
