import { DetailsPanel } from './DetailsPanel.tsx';
import { ResizablePanel } from './ResizablePanel.tsx';
import { Toolbar } from './Toolbar.tsx';
import { useSidePanels } from './useSidePanels.ts';
import { WindowFrame } from './WindowFrame.tsx';

export function App() {
  const panels = useSidePanels();
  return (
    <WindowFrame
      toolbar={<Toolbar {...panels} />}
      folderPanel={panels.showsFolders && <ResizablePanel />}
      detailsPanel={panels.showsDetails && <DetailsPanel />}
    />
  );
}
