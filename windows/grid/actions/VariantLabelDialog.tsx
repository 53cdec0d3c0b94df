import { useState } from 'react';
import { useStore } from 'zustand';
import { useI18n } from '../../i18n/index.ts';
import { useFileStore } from '../../state/index.ts';
import { Button, Dialog, TextField } from '../../ui/index.ts';
import { variantToName } from './variantToName.ts';

/** Asks for the new name of an edit variant, once a command wants one. */
export function VariantLabelDialog() {
  const variant = useStore(variantToName, (state) => state.variant);
  if (!variant) return null;
  const close = () => variantToName.setState({ variant: undefined });
  const save = (label: string) => {
    close();
    if (label && label !== variant.label)
      void useFileStore.getState().updateEditVariant(variant.variantId, { label });
  };
  return <LabelQuestion label={variant.label} onSave={save} onClose={close} />;
}

interface LabelQuestionProps {
  label: string;
  onSave: (label: string) => void;
  onClose: () => void;
}

function LabelQuestion({ label, onSave, onClose }: LabelQuestionProps) {
  const { t } = useI18n();
  const [text, setText] = useState(label);
  const save = () => onSave(text.trim());
  return (
    <Dialog
      title={t('file.renameVariant')}
      closeLabel={t('common.close')}
      onClose={onClose}
      actions={
        <>
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          <Button kind="primary" onClick={save}>
            {t('common.save')}
          </Button>
        </>
      }
    >
      <TextField
        label={t('file.variantLabelPrompt')}
        value={text}
        onChange={setText}
        onEnter={save}
        onFocus={(event) => event.currentTarget.select()}
        autoFocus
      />
    </Dialog>
  );
}
