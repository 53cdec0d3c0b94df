import { X } from 'lucide-react';
import { type CompositionEvent, type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { blurControl } from '../../commands/index.ts';
import { useI18n } from '../../i18n/index.ts';
import { useFileStore } from '../../state/index.ts';
import { IconButton, TextField, tooltip } from '../../ui/index.ts';
import styles from './NameFilter.module.css';

interface TypedText {
  text: string;
  isFinished: boolean;
}

/**
 * Shows every letter at once and then filters by it, however many files there are. Japanese or Chinese text that an
 * input method is still composing is ignored.
 */
export function NameFilter() {
  const { t } = useI18n();
  const label = t('sort.fileName');
  const pattern = useFileStore(({ filters }) => filters.fileNamePattern);
  const [typed, setTyped] = useState<TypedText>();
  const isFinished = useRef(true);

  const filter = (text: string) => {
    setTyped(undefined);
    useFileStore.getState().setFileNamePattern(text);
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: only what is typed starts it.
  useEffect(() => (typed?.isFinished ? afterPaint(() => filter(typed.text)) : undefined), [typed]);

  const followComposing = ({ data }: CompositionEvent) => {
    isFinished.current = endsInHangul(data);
  };
  const endComposing = ({ currentTarget }: CompositionEvent<HTMLInputElement>) => {
    isFinished.current = true;
    setTyped({ text: currentTarget.value, isFinished: true });
  };
  const endOrClear = (event: KeyboardEvent<HTMLInputElement>) => {
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Enter') blurControl(event.currentTarget);
    if (event.key !== 'Escape' || !pattern) return;
    event.preventDefault();
    filter('');
  };

  return (
    <div className={styles.name} data-active={pattern !== ''}>
      <TextField
        label={label}
        isLabelHidden
        placeholder={t('filters.filenamePlaceholder')}
        value={typed?.text ?? pattern}
        onChange={(text) => setTyped({ text, isFinished: isFinished.current })}
        onCompositionUpdate={followComposing}
        onCompositionEnd={endComposing}
        onKeyDown={endOrClear}
        {...tooltip(t('filters.fileName'))}
      />
      {pattern && (
        <IconButton icon={X} label={t('shotExif.clearAxis', { axis: label })} onClick={() => filter('')} />
      )}
    </div>
  );
}

/** Korean syllables are text as soon as they are whole, though the last one may still grow. */
const endsInHangul = (text: string) => /[가-힣]$/.test(text);

/** Runs work after the next paint. Returns a function that cancels it. */
function afterPaint(work: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const frame = requestAnimationFrame(() => {
    timer = setTimeout(work);
  });
  return () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
  };
}
