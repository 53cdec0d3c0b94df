// Small controls of both panels.
import { FolderOpen } from 'lucide-react';
import type { ReactNode } from 'react';
import { nameOf } from '../../../common/base/paths.ts';
import { useI18n } from '../../i18n/index.ts';
import { Button, Group, Icon, Segments, Switch, tooltipWhenCut } from '../../ui/index.ts';
import type { Clip } from '../useClip.ts';
import styles from './fields.module.css';

interface ChoicesProps<Value> {
  label: string;
  options: readonly { value: Value; label: string; hint?: string }[];
  value: Value;
  onChoose: (value: Value) => void;
  /** Stands between the heading and the buttons. */
  children?: ReactNode;
}

export function Choices<Value extends string | number>(props: ChoicesProps<Value>) {
  const { label, options, value, onChoose, children } = props;
  return (
    <Group label={label}>
      {children}
      <div className={styles.choices}>
        <Segments>
          {options.map((option) => (
            <button
              key={option.value}
              type="button"
              aria-pressed={option.value === value}
              onClick={() => onChoose(option.value)}
            >
              {option.label}
              {option.hint && <small>{option.hint}</small>}
            </button>
          ))}
        </Segments>
      </div>
    </Group>
  );
}

const INTERVALS_SEC = [0.5, 1, 2, 5, 10];
export const DEFAULT_INTERVAL_SEC = 5;

export function IntervalChoice(chosen: Pick<ChoicesProps<number>, 'value' | 'onChoose'>) {
  const { t } = useI18n();
  const options = INTERVALS_SEC.map((value) => ({ value, label: t('extract.seconds', { value }) }));
  return <Choices label={t('extract.interval')} options={options} {...chosen} />;
}

/** Nothing for a clip without a LUT. */
export function LutSwitch({ clip: { hasLut, lutPath, setLutEnabled } }: { clip: Clip }) {
  const { t } = useI18n();
  if (!hasLut) return null;
  return (
    <div>
      <Switch label={t('extract.applyLut')} isOn={lutPath !== undefined} onChange={setLutEnabled} />
      <Hint>{lutPath ? nameOf(lutPath) : t('extract.noLut')}</Hint>
    </div>
  );
}

export function FolderButton({ folder, onClick }: { folder: string; onClick: () => void }) {
  const { t } = useI18n();
  return (
    <div className={styles.folder}>
      <Button onClick={onClick}>
        <Icon shape={FolderOpen} />
        <span {...tooltipWhenCut}>
          <bdi>{folder || t('extract.chooseFolder')}</bdi>
        </span>
      </Button>
    </div>
  );
}

/** `isLead` for the sentence that says what to do. */
export const Hint = ({ isLead, children }: { isLead?: boolean; children: ReactNode }) => (
  <p className={styles.hint} data-lead={isLead}>
    {children}
  </p>
);
