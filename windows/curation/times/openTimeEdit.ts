import { create } from 'zustand';
import { useFileStore } from '../../state/index.ts';
import { targetsOf } from './targets.ts';

export const useIsTimeEditOpen = create(() => false);

/** Does nothing while no file is selected. */
export function openTimeEdit(): void {
  if (targetsOf(useFileStore.getState()).length > 0) useIsTimeEditOpen.setState(true);
}

export const closeTimeEdit = () => useIsTimeEditOpen.setState(false);
