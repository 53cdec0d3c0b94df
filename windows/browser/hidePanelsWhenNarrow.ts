import { useFileStore } from '../state/index.ts';

const ROOM_FOR_FOLDERS = 900;
const ROOM_FOR_BOTH = 1100;

/** Gives the room of a narrow window to the pictures. Only the user shows the panels again. Returns its cleanup. */
export function hidePanelsWhenNarrow(): () => void {
  const hide = () => {
    const { setShowFolderPanel, setShowMetaPanel } = useFileStore.getState();
    if (window.innerWidth < ROOM_FOR_FOLDERS) setShowFolderPanel(false);
    if (window.innerWidth < ROOM_FOR_BOTH) setShowMetaPanel(false);
  };
  hide();
  window.addEventListener('resize', hide);
  return () => window.removeEventListener('resize', hide);
}
