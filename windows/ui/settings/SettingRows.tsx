import { type ComponentProps, type ReactNode, useEffect, useEffectEvent, useRef } from 'react';
import { Checkbox } from '../Checkbox.tsx';
import { Select } from '../Select.tsx';
import { Switch } from '../Switch.tsx';
import { TextField } from '../TextField.tsx';
import { SettingHelp } from './SettingBlock.tsx';
import styles from './settings.module.css';

type WithHelp<Props> = Props & { help?: string };

function SettingRow({ help, tint, children }: WithHelp<{ tint?: string; children: ReactNode }>) {
  return (
    <div className={styles.row} data-tint={tint}>
      {children}
      {help && <SettingHelp>{help}</SettingHelp>}
    </div>
  );
}

type SettingSwitchProps = WithHelp<ComponentProps<typeof Switch>> & { tint?: 'amber' | 'purple' };

export function SettingSwitch({ help, tint, ...control }: SettingSwitchProps) {
  return (
    <SettingRow help={help} tint={tint}>
      <Switch {...control} />
    </SettingRow>
  );
}

export function SettingCheckbox({ help, ...control }: WithHelp<ComponentProps<typeof Checkbox>>) {
  return (
    <SettingRow help={help}>
      <Checkbox {...control} />
    </SettingRow>
  );
}

export function SettingSelect<Value extends string>({
  help,
  ...control
}: WithHelp<ComponentProps<typeof Select<Value>>>) {
  return (
    <SettingRow help={help}>
      <Select {...control} />
    </SettingRow>
  );
}

type SettingFieldProps = WithHelp<ComponentProps<typeof TextField>> & { onSave: (text: string) => void };

/**
 * Saves when the field loses the focus. A field that is removed with the focus in it saves too, since it gets no blur
 * event.
 */
export function SettingField({ help, onSave, ...control }: SettingFieldProps) {
  const isBeingEdited = useRef(false);
  const save = () => {
    if (isBeingEdited.current) onSave(control.value);
    isBeingEdited.current = false;
  };
  const saveLast = useEffectEvent(save);
  useEffect(() => () => saveLast(), []);
  const noteEditing = () => {
    isBeingEdited.current = true;
  };
  return (
    <SettingRow help={help}>
      <TextField {...control} onFocus={noteEditing} onBlur={save} />
    </SettingRow>
  );
}
