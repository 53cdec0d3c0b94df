import { update } from '../page/state.ts';
import { dropCropFrame, loadPreviewHttp } from '../viewer/picture.ts';
import { resetPreviewView } from '../viewer/view.ts';
import { edit, isCropping, type Tab, UNEDITED } from './editState.ts';
import { commitParams, hasUnsavedCrop, selectForEditing, sendResetAll } from './liveEdit.ts';

export function leaveCropTab(reason: string): void {
  if (hasUnsavedCrop()) commitParams(reason);
  // The desktop's messages were skipped while the tab was open, so the edit is asked for again.
  else selectForEditing();
  dropCropFrame();
}

/** Choosing the Crop tab while it is open confirms the crop. */
export function chooseTab(chosen: Tab): void {
  if (chosen === edit.tab && chosen !== 'crop') return;
  const tab = chosen === edit.tab ? 'dev' : chosen;
  if (isCropping()) leaveCropTab(chosen === 'crop' ? 'confirm' : chosen);
  update(edit, { tab, cropPanel: 'adjust', focusedKey: null });
  if (tab !== 'crop') return;
  resetPreviewView();
  void loadPreviewHttp('crop-edit');
}

export function resetAllEdits(): void {
  if (!confirm('Reset all edits for this photo?')) return;
  sendResetAll();
  if (isCropping()) dropCropFrame();
  update(edit, { ...UNEDITED, tab: 'dev', focusedKey: null, heldKey: null });
}
