import { PanelBottom, PanelLeft, PanelRight } from 'lucide-react';
import { IconButton } from '../../ui/index.ts';

const ICONS = { bottom: PanelBottom, left: PanelLeft, right: PanelRight };

interface SidebarToggleButtonProps {
  side: keyof typeof ICONS;
  active: boolean;
  title: string;
  onClick: () => void;
}

/** Shows and hides the filmstrip or a side panel. */
export function SidebarToggleButton({ side, active, title, onClick }: SidebarToggleButtonProps) {
  return <IconButton icon={ICONS[side]} label={title} data-side={side} isOn={active} onClick={onClick} />;
}
