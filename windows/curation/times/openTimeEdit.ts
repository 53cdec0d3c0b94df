import { create } from 'zustand';
import { useFileStore } from '../../state/index.ts';
import { targetsOf } from './targets.ts';

/** When the user last asked for the dialog. Null while it is closed. */
export const useTimeEditOpenedAt = create<number | null>(() => null);

/** Does nothing while no file is selected. */
export function openTimeEdit(): void {
  if (targetsOf(useFileStore.getState()).length > 0) useTimeEditOpenedAt.setState(Date.now());
}

export const closeTimeEdit = () => useTimeEditOpenedAt.setState(null);
