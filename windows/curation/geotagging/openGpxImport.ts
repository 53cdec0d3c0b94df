import { create } from 'zustand';
import { useFileStore } from '../../state/index.ts';
import { stillsIn } from './scopes.ts';

export const useIsGpxImportOpen = create(() => false);

/** Does nothing while the folder that is shown has no photo within reach. */
export function openGpxImport(): void {
  if (stillsIn('active-folder', useFileStore.getState()).length > 0) useIsGpxImportOpen.setState(true);
}

export const closeGpxImport = () => useIsGpxImportOpen.setState(false);
