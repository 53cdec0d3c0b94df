import { useStore } from 'zustand';
import { trashOperations } from './changeTrash.ts';
import { TrashProgress } from './TrashProgress.tsx';

/** Mounted once in the main window; shows the progress of the current trash operation. */
export function Trash() {
  const [operation] = useStore(trashOperations);
  return operation && <TrashProgress operation={operation} />;
}
