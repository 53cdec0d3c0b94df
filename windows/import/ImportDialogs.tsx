import { ImportModal } from './ImportModal.tsx';
import { OrganizeRunModal } from './OrganizeRunModal.tsx';
import { closeDialog, useOpenDialog } from './openDialog.ts';

/** Mounted once in the main window; shows the dialog that was opened. */
export function ImportDialogs() {
  const open = useOpenDialog();
  if (open === 'import') return <ImportModal onClose={closeDialog} />;
  return open === 'organize-run' && <OrganizeRunModal onClose={closeDialog} />;
}
