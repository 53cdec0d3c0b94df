import { combineDisposers } from '../../../common/base/combineDisposers.ts';
import { editorPreferences, type StoredPreference, storedPreference } from '../../edit/index.ts';
import { type EditorState, type PreviewDisplayMode, useEditor } from './editorStore.ts';

const previewMode = storedPreference<PreviewDisplayMode>('kivoma-editmode-preview-mode', (text) => {
  if (text === 'sdr' || text === 'hdr') return text;
  return globalThis.matchMedia?.('(dynamic-range: high)').matches ? 'hdr' : 'sdr';
});

function keep<Key extends keyof EditorState>(key: Key, preference: StoredPreference<EditorState[Key]>) {
  useEditor.setState({ [key]: preference.read() });
  return useEditor.subscribe((now, before) => now[key] !== before[key] && preference.write(now[key]));
}

/** Reads the editor's preferences, and stores each change. Returns its cleanup. */
export function keepPreferences(): () => void {
  return combineDisposers([
    keep('previewDisplayMode', previewMode),
    keep('gridMode', editorPreferences.grid),
    keep('autoAlsoStraighten', editorPreferences.autoIncludeLevel),
    keep('azNavigationMap', editorPreferences.azNavigation),
  ]);
}
