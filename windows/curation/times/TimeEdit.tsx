import { useEffect } from 'react';
import { closeTimeEdit, openTimeEdit, useTimeEditOpenedAt } from './openTimeEdit.ts';
import { TimeEditModal } from './TimeEditModal.tsx';

/** Mounted once in the main window; shows the dialog anew, for what is selected, each time the user asks for it. */
export function TimeEdit() {
  const openedAt = useTimeEditOpenedAt();
  useEffect(() => window.vexaAPI.onOpenTimeEdit(openTimeEdit), []);
  return openedAt && <TimeEditModal key={openedAt} onClose={closeTimeEdit} />;
}
