import { useEffect } from 'react';
import { closeTimeEdit, openTimeEdit, useIsTimeEditOpen } from './openTimeEdit.ts';
import { TimeEditModal } from './TimeEditModal.tsx';

/** Mounted once in the main window; shows the dialog when it is opened. */
export function TimeEdit() {
  const isOpen = useIsTimeEditOpen();
  useEffect(() => window.vexaAPI.onOpenTimeEdit(openTimeEdit), []);
  return isOpen && <TimeEditModal onClose={closeTimeEdit} />;
}
