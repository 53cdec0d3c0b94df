import { FolderPlus, Funnel, PanelLeft, Star, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { Button, Icon, IconButton } from '../index.ts';
import styles from './Gallery.module.css';

export function Buttons() {
  const [isOn, setIsOn] = useState(true);
  return (
    <div className={styles.row}>
      <Button kind="primary">Export 12 stills</Button>
      <Button>
        <Icon shape={FolderPlus} />
        Add folder
      </Button>
      <Button kind="danger">Delete for good</Button>
      <Button disabled>Not now</Button>
      <Button kind="primary" disabled>
        Export
      </Button>
      <IconButton icon={PanelLeft} label="Folder panel" isOn={isOn} onClick={() => setIsOn(!isOn)} />
      <IconButton icon={Funnel} label="Filters" shortcut="Mod+Shift+F" isOn={false} />
      <IconButton icon={Star} label="Rate" shortcut="1" />
      <IconButton icon={Trash2} label="Move to the trash" disabled />
    </div>
  );
}
