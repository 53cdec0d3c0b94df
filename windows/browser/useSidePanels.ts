import { useEffect, useState } from 'react';

const ROOM_FOR_FOLDERS = 900;
const ROOM_FOR_BOTH = 1100;

export interface SidePanels {
  showsFolders: boolean;
  showsDetails: boolean;
  toggleFolders: () => void;
  toggleDetails: () => void;
}

/** Which side panels are shown. A window that gets narrow hides them; only the user shows them again. */
export function useSidePanels(): SidePanels {
  const [showsFolders, setShowsFolders] = useState(window.innerWidth >= ROOM_FOR_FOLDERS);
  const [showsDetails, setShowsDetails] = useState(window.innerWidth >= ROOM_FOR_BOTH);

  useEffect(() => {
    const makeRoom = () => {
      if (window.innerWidth < ROOM_FOR_FOLDERS) setShowsFolders(false);
      if (window.innerWidth < ROOM_FOR_BOTH) setShowsDetails(false);
    };
    window.addEventListener('resize', makeRoom);
    return () => window.removeEventListener('resize', makeRoom);
  }, []);

  return {
    showsFolders,
    showsDetails,
    toggleFolders: () => setShowsFolders(!showsFolders),
    toggleDetails: () => setShowsDetails(!showsDetails),
  };
}
