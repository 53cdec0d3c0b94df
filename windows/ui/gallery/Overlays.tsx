import { Copy, Ellipsis, FolderOpen, Trash2 } from 'lucide-react';
import { useState } from 'react';
import {
  Button,
  Checkbox,
  Dialog,
  Menu,
  type MenuAnchor,
  MenuButton,
  type MenuEntry,
  Popover,
  Select,
  showToast,
  TextField,
} from '../index.ts';
import styles from './Gallery.module.css';

export function Overlays({ id }: { id: string }) {
  const [rightClickedAt, setRightClickedAt] = useState<MenuAnchor>();
  const [isDialogOpen, setIsDialogOpen] = useState(false);
  const entries = useEntries(() => setIsDialogOpen(true));
  return (
    <div
      className={styles.row}
      role="toolbar"
      onContextMenu={(event) => {
        event.preventDefault();
        setRightClickedAt({ x: event.clientX, y: event.clientY });
      }}
    >
      <MenuButton icon={Ellipsis} label="More" entries={entries} />
      <Menu at={rightClickedAt} entries={entries} onClose={() => setRightClickedAt(undefined)} />
      <Button popoverTarget={`rating-${id}`}>Popover</Button>
      <Popover id={`rating-${id}`} label="Rating" width={200}>
        <Checkbox label="Five stars" isChecked onChange={() => {}} />
        <Checkbox label="Four stars" isChecked={false} onChange={() => {}} />
      </Popover>
      <Button onClick={() => setIsDialogOpen(true)}>Dialog</Button>
      {isDialogOpen && <RenameDialog onClose={() => setIsDialogOpen(false)} />}
      <Button onClick={() => showToast({ text: 'Exported 12 stills to Pictures.' })}>Toast</Button>
      <Button
        onClick={() =>
          showToast({
            text: 'DSC_0412.NEF could not be copied: the card was removed. Insert it again and retry.',
            isError: true,
            action: { label: 'Retry', run: () => {} },
          })
        }
      >
        Error
      </Button>
    </div>
  );
}

function useEntries(saveWorkspace: () => void): MenuEntry[] {
  const [showsNumbers, setShowsNumbers] = useState(true);
  return [
    { label: 'Open in the viewer', icon: FolderOpen, shortcut: 'Enter', onSelect: () => {} },
    { label: 'Copy the settings', icon: Copy, shortcut: 'Mod+Shift+C', onSelect: () => {} },
    { label: 'Paste the settings', shortcut: 'Mod+Shift+V', disabled: true, onSelect: () => {} },
    {
      label: 'Colour label',
      entries: ['Red', 'Yellow', 'Green'].map((label) => ({ label, onSelect: () => {} })),
    },
    { label: 'Index numbers', isOn: showsNumbers, onSelect: () => setShowsNumbers(!showsNumbers) },
    { label: 'Save the workspace…', onSelect: saveWorkspace },
    'separator',
    { label: 'Move to the trash', icon: Trash2, isDangerous: true, onSelect: () => {} },
  ];
}

function RenameDialog({ onClose }: { onClose: () => void }) {
  const [name, setName] = useState('Two displays');
  return (
    <Dialog
      title="Save the workspace"
      closeLabel="Close"
      onClose={onClose}
      closesOutside
      actions={
        <>
          <Button onClick={onClose}>Cancel</Button>
          <Button kind="primary" onClick={onClose}>
            Save
          </Button>
        </>
      }
    >
      <p className={styles.dialogText}>The windows return to these places when you load it.</p>
      <TextField label="Name" value={name} onChange={setName} onEnter={onClose} autoFocus />
      <Select
        label="Opens on"
        value="any"
        options={[
          { value: 'any', label: 'Any display' },
          { value: 'same', label: 'The same display' },
        ]}
        onChange={() => {}}
      />
      <MenuButton
        icon={Ellipsis}
        label="More in the dialog"
        entries={[{ label: 'Save as new', onSelect: () => showToast({ text: 'Saved.', isError: true }) }]}
      />
    </Dialog>
  );
}
