import { useStore } from 'zustand';
import { works } from './changeTrash.ts';
import { TrashProgress } from './TrashProgress.tsx';

/** Stands once in the main window: what the trash is busy with. */
export function Trash() {
  const [work] = useStore(works);
  return work && <TrashProgress work={work} />;
}
