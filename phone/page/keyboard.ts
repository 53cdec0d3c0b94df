import { editActionForKey, isOriginalKey } from '../edit/editKeys.ts';
import { exitOriginalPreview } from '../edit/original.ts';
import { library } from '../library/libraryState.ts';
import { markForKey } from '../marks/markKeys.ts';
import { applyMarkKey } from '../marks/marks.ts';
import { isFormControl } from './elements.ts';
import { selectAdjacent } from './navigation.ts';
import { isEditMode, isLibraryMode } from './screen.ts';

export function listenForKeys(): void {
  document.addEventListener('keydown', (event) => {
    if (isLibraryMode() || event.altKey || isFormControl(event.target)) return;
    if (document.querySelector('dialog[open]')) return;
    const action = actionForKey(event);
    if (!action) return;
    event.preventDefault();
    action();
  });
  document.addEventListener('keyup', (event) => {
    if (isOriginalKey(event)) exitOriginalPreview();
  });
}

function actionForKey(event: KeyboardEvent): (() => void) | undefined {
  const mark = markForKey(event, library.customTagSettings);
  if (mark) return () => applyMarkKey(mark);
  if (event.metaKey || event.ctrlKey) return undefined;
  if (event.key === 'ArrowLeft') return () => selectAdjacent(-1);
  if (event.key === 'ArrowRight') return () => selectAdjacent(1);
  return isEditMode() ? editActionForKey(event) : undefined;
}
