import { type KeyboardEvent, useState } from 'react';
import { useI18n } from '../../i18n/index.ts';
import { TextField } from '../../ui/index.ts';

interface LabelFieldProps {
  label: string;
  /** Called with the new label, or with nothing when the user cancels. */
  onEnd: (label?: string) => void;
}

/** Edits the label of a folder inline. */
export function LabelField({ label, onEnd }: LabelFieldProps) {
  const { t } = useI18n();
  const [text, setText] = useState(label);
  const leave = (event: KeyboardEvent) => {
    if (event.key === 'Escape' && !event.nativeEvent.isComposing) onEnd();
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: keeps what is meant for the field from the row.
    <div onClick={(event) => event.stopPropagation()} onKeyDown={leave}>
      <TextField
        label={t('folder.changeLabel')}
        isLabelHidden
        placeholder={t('folder.labelPlaceholder')}
        value={text}
        onChange={setText}
        onEnter={() => onEnd(text)}
        onBlur={() => onEnd(text)}
        onFocus={(event) => event.target.select()}
        autoFocus
      />
    </div>
  );
}
