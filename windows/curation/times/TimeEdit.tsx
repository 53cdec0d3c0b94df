import { useEffect } from 'react';
import { closeTimeEdit, openTimeEdit, useIsTimeEditOpen } from './openTimeEdit.ts';
import { TimeEditModal } from './TimeEditModal.tsx';

/** Stands once in the main window, and shows the dialog when it is asked for. */
export function TimeEdit() {
  const isOpen = useIsTimeEditOpen();
  useEffect(() => window.vexaAPI.onOpenTimeEdit(openTimeEdit), []);
  return isOpen && <TimeEditModal onClose={closeTimeEdit} />;
}
