// Small controls of both panels.
import type { ReactNode } from 'react';
import { nameOf } from '../../../common/base/paths.ts';
import { useI18n } from '../../i18n/index.ts';
import { Choices, type ChoicesProps, FolderField, Group, Hint, Switch } from '../../ui/index.ts';
import type { Clip } from '../useClip.ts';

interface ChoiceGroupProps<Value> extends ChoicesProps<Value> {
  label: string;
  /** Stands between the heading and the buttons. */
  children?: ReactNode;
}

export function ChoiceGroup<Value extends string | number>({
  label,
  children,
  ...choices
}: ChoiceGroupProps<Value>) {
  return (
    <Group label={label}>
      {children}
      <Choices {...choices} />
    </Group>
  );
}

const INTERVALS_SEC = [0.5, 1, 2, 5, 10];
export const DEFAULT_INTERVAL_SEC = 5;

export function IntervalChoice(chosen: Pick<ChoicesProps<number>, 'value' | 'onChoose'>) {
  const { t } = useI18n();
  const options = INTERVALS_SEC.map((value) => ({ value, label: t('extract.seconds', { value }) }));
  return <ChoiceGroup label={t('extract.interval')} options={options} {...chosen} />;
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

export function OutputFolder(field: { folder: string; onChoose: () => void }) {
  const { t } = useI18n();
  return <FolderField {...field} placeholder={t('export.notSet')} chooseLabel={t('extract.chooseFolder')} />;
}
