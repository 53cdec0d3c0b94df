import { type KeyboardEvent, useState } from 'react';
import { useI18n } from '../../i18n/index.ts';
import { TextField } from '../../ui/index.ts';

interface RenameFieldProps {
  name: string;
  /** Called once, with what was typed and no blanks around it. */
  onRename: (name: string) => void;
  onCancel: () => void;
}

export function RenameField({ name, onRename, onCancel }: RenameFieldProps) {
  const { t } = useI18n();
  const [text, setText] = useState(name);

  const handleKey = (event: KeyboardEvent<HTMLInputElement>) => {
    // Otherwise Escape would also close the dialog.
    if (event.key === 'Escape') event.preventDefault();
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Escape') onCancel();
    // Leaving the field is what commits the name, so that it is sent only once.
    if (event.key === 'Enter') event.currentTarget.blur();
  };
  return (
    <TextField
      label={t('workspace.rename')}
      isLabelHidden
      value={text}
      onChange={setText}
      onKeyDown={handleKey}
      onBlur={() => onRename(text.trim())}
      onFocus={(event) => event.target.select()}
      autoFocus
    />
  );
}
