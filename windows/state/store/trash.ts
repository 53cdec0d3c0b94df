import type { TrashEntry, TrashUnit } from '../../../common/library/trash.ts';
import { reportFailure } from '../background.ts';
import type { Slice } from './slice.ts';

export interface Trash {
  /** The grid shows the trash. */
  trashMode: boolean;
  trashEnabled: boolean;
  trashEntries: readonly TrashEntry[];
  trashUnits: readonly TrashUnit[];
  /** What the trash is narrowed to: a unit, or a local day as YYYY-MM-DD, never both. */
  activeTrashUnit: string | null;
  activeTrashDate: string | null;

  setTrashEnabled: (isEnabled: boolean) => void;
  setTrashEntries: (entries: readonly TrashEntry[]) => void;
  setTrashUnits: (units: readonly TrashUnit[]) => void;
  setActiveTrashUnit: (unitId: string | null) => void;
  setActiveTrashDate: (date: string | null) => void;
  loadTrashData: () => Promise<void>;
}

export const trash: Slice<Trash> = (set) => ({
  trashMode: false,
  trashEnabled: false,
  trashEntries: [],
  trashUnits: [],
  activeTrashUnit: null,
  activeTrashDate: null,

  setTrashEnabled: (trashEnabled) => set({ trashEnabled }),
  setTrashEntries: (trashEntries) => set({ trashEntries }),
  setTrashUnits: (trashUnits) => set({ trashUnits }),
  setActiveTrashUnit: (activeTrashUnit) => set({ activeTrashUnit, activeTrashDate: null }),
  setActiveTrashDate: (activeTrashDate) => set({ activeTrashDate, activeTrashUnit: null }),
  async loadTrashData() {
    try {
      const { entries, units } = await window.vexaAPI.trashGetInfo();
      set({ trashEntries: entries, trashUnits: units });
    } catch (error) {
      reportFailure(error);
    }
  },
});
