import { createRoot } from 'react-dom/client';
import '../ui/page.css';
import { loadTranslator } from '../i18n/index.ts';
import { PlayerApp } from './PlayerApp.tsx';
import { listenForKeys } from './playerKeys.ts';
import { stateAfter } from './playerProcess.ts';
import { createScreen } from './screen.ts';

async function followPlayer(element: HTMLElement): Promise<never> {
  const first = stateAfter(0);
  const screen = createScreen();
  let state = await first;
  const t = await loadTranslator(state.language);
  document.documentElement.lang = state.language;
  const root = createRoot(element);
  for (;;) {
    document.title = state.clip.name;
    root.render(<PlayerApp state={state} screen={screen} t={t} />);
    const next = await stateAfter(state.revision);
    // The same clip keeps its record, since a new record would start it again.
    state = next.clip.id === state.clip.id ? { ...next, clip: state.clip } : next;
  }
}

listenForKeys();
followPlayer(document.getElementById('root') ?? document.body).catch(console.error);
