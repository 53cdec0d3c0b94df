import { useCallback, useEffect, useState } from 'react';
import type { LutEntry } from '../../common/video/lutEntry.ts';
import { inBackground, useFileStore } from '../state/index.ts';

export interface LutLibrary {
  luts: readonly LutEntry[];
  folders: readonly string[];
  /** The LUT folders of DaVinci Resolve that exist, registered or not. */
  davinciFolders: readonly string[];
  /** Reads it all again. */
  refresh(): void;
}

export function useLutLibrary(): LutLibrary {
  const [luts, setLuts] = useState<readonly LutEntry[]>([]);
  const [davinciFolders, setDavinciFolders] = useState<readonly string[]>([]);
  const folders = useFileStore((store) => store.lutFolders);

  const refresh = useCallback(() => {
    const { vexaAPI } = window;
    inBackground(Promise.all([vexaAPI.getLutFolders(), vexaAPI.getDavinciLutPaths()]), ([own, davinci]) => {
      useFileStore.getState().setLutFolders(own, davinci);
      setDavinciFolders(davinci);
    });
    inBackground(vexaAPI.scanLuts(), setLuts);
  }, []);
  useEffect(refresh, [refresh]);
  return { luts, folders, davinciFolders, refresh };
}
