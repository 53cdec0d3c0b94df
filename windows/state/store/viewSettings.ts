import { clamp } from 'es-toolkit';
import {
  DEFAULT_UI_STATE,
  normalizeUiStatePatch,
  type UiState,
  uiStateRecord,
} from '../../../common/settings/uiState.ts';
import type { Slice } from './slice.ts';

/**
 * The interface state, but for the expanded stacks, which are a set. Language, appearances and the saved selection are
 * held elsewhere and keep their defaults here.
 */
export type ViewState = Omit<UiState, 'mediaStackExpandedIds'>;

/** Setters change only this window; `saveUiState` stores the change and broadcasts it. */
export interface ViewSettings extends ViewState {
  setSortBy: (sortBy: UiState['sortBy']) => void;
  toggleSortOrder: () => void;
  setThumbSize: (size: number) => void;
  setFilterBarExpanded: (isExpanded: boolean) => void;
  toggleFolderPanel: () => void;
  toggleMetaPanel: () => void;
  setShowFolderPanel: (isShown: boolean) => void;
  setShowMetaPanel: (isShown: boolean) => void;
  toggleAfPoints: () => void;
  togglePreviewFilmstrip: () => void;
  togglePreviewRightPanel: () => void;
  toggleEditFilmstrip: () => void;
  toggleEditRightPanel: () => void;
  setFilmstripThumbSize: (size: number) => void;
  setInitialPreviewZoom: (zoom: number) => void;
  setInitialPreviewZoomMode: (mode: UiState['initialPreviewZoomMode']) => void;
  setInitialPreviewZoomPercent: (percent: number) => void;
  setCenterOnAfPoint: (isCentered: boolean) => void;
  setPreviewImageMode: (mode: UiState['previewImageMode']) => void;
  setRemoteOpenMode: (mode: UiState['remoteOpenMode']) => void;
  setDisplayMemoryBudget: (budget: UiState['displayMemoryBudget']) => void;
  setInvertEditWheelDirection: (isInverted: boolean) => void;
  setMultiWindowEnabled: (isEnabled: boolean) => void;
  setRestoreLastSession: (isRestored: boolean) => void;
}

type Switch = { [Key in keyof ViewState]: ViewState[Key] extends boolean ? Key : never }[keyof ViewState];
type Amount = 'filmstripThumbSize' | 'initialPreviewZoom' | 'initialPreviewZoomPercent';

export const viewSettings: Slice<ViewSettings> = (set, get) => {
  const toggle = (key: Switch) => () => set({ [key]: !get()[key] });
  const adjust = (key: Amount) => (value: number) =>
    set({ [key]: normalizeUiStatePatch({ [key]: value })[key] ?? get()[key] });
  const { mediaStackExpandedIds: _asSet, ...initial } = DEFAULT_UI_STATE;
  return {
    ...initial,

    setSortBy: (sortBy) => set({ sortBy }),
    toggleSortOrder: () => set(({ sortOrder }) => ({ sortOrder: sortOrder === 'asc' ? 'desc' : 'asc' })),
    // Not rounded: a wheel changes it by less than a pixel at a time.
    setThumbSize: (size) =>
      set({ thumbSize: clamp(size, uiStateRecord.fields.thumbSize.min, uiStateRecord.fields.thumbSize.max) }),
    setFilterBarExpanded: (filterBarExpanded) => set({ filterBarExpanded }),
    toggleFolderPanel: toggle('showFolderPanel'),
    toggleMetaPanel: toggle('showMetaPanel'),
    setShowFolderPanel: (showFolderPanel) => set({ showFolderPanel }),
    setShowMetaPanel: (showMetaPanel) => set({ showMetaPanel }),
    toggleAfPoints: toggle('showAfPoints'),
    togglePreviewFilmstrip: toggle('showPreviewFilmstrip'),
    togglePreviewRightPanel: toggle('showPreviewRightPanel'),
    toggleEditFilmstrip: toggle('showEditFilmstrip'),
    toggleEditRightPanel: toggle('showEditRightPanel'),
    setFilmstripThumbSize: adjust('filmstripThumbSize'),
    setInitialPreviewZoom: adjust('initialPreviewZoom'),
    setInitialPreviewZoomMode: (initialPreviewZoomMode) => set({ initialPreviewZoomMode }),
    setInitialPreviewZoomPercent: adjust('initialPreviewZoomPercent'),
    setCenterOnAfPoint: (centerOnAfPoint) => set({ centerOnAfPoint }),
    setPreviewImageMode: (previewImageMode) => set({ previewImageMode }),
    setRemoteOpenMode: (remoteOpenMode) => set({ remoteOpenMode }),
    setDisplayMemoryBudget: (displayMemoryBudget) => set({ displayMemoryBudget }),
    setInvertEditWheelDirection: (invertEditWheelDirection) => set({ invertEditWheelDirection }),
    setMultiWindowEnabled: (multiWindowEnabled) => set({ multiWindowEnabled }),
    setRestoreLastSession: (restoreLastSession) => set({ restoreLastSession }),
  };
};
