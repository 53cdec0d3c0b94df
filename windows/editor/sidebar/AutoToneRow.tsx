import { Sparkles } from 'lucide-react';
import { AUTO_TONE_AMOUNT } from '../../../common/edit/autoToneLayer.ts';
import { useI18n } from '../../i18n/index.ts';
import { Checkbox, Icon, RangeInput, tooltip, tooltipWhenCut } from '../../ui/index.ts';
import { handleAuto, setAutoToneAmount, setAutoToneEnabled } from '../auto/autoTone.ts';
import { pushImmediateHistorySnapshot } from '../session/commit.ts';
import { useEditor } from '../session/editorStore.ts';
import { isAutoToneAnalysisPending } from '../session/selectors.ts';
import styles from './AutoToneRow.module.css';
import panel from './panel.module.css';

const STATUS_TEXTS = {
  idle: { short: 'edit.autoTone.statusIdle', title: 'edit.autoTone.idleTitle', line: null },
  applied: {
    short: 'edit.autoTone.statusApplied',
    title: 'edit.autoTone.appliedTitle',
    line: 'edit.autoTone.applied',
  },
  modified: {
    short: 'edit.autoTone.statusModified',
    title: 'edit.autoTone.modifiedTitle',
    line: 'edit.autoTone.modified',
  },
} as const;

export function AutoToneRow() {
  const { t } = useI18n();
  const status = useEditor((state) => state.autoToneStatus);
  const isPending = useEditor(isAutoToneAnalysisPending);
  const hasLayer = useEditor(({ edit }) => edit.autoTone !== null);
  const isOn = useEditor(({ edit }) => edit.autoTone?.enabled === true);
  const includesLevel = useEditor((state) => state.autoAlsoStraighten);
  const { short, title, line } = STATUS_TEXTS[status];
  return (
    <div className={styles.autoTone} data-auto-tone={status}>
      <div className={panel.line}>
        <button
          type="button"
          className={styles.auto}
          disabled={isPending}
          onClick={() => handleAuto()}
          {...tooltip(t(title), 'B')}
        >
          <Icon shape={Sparkles} />
          <span>
            <b>{t(hasLayer ? 'edit.autoTone.recalculate' : 'edit.autoTone.auto')}</b>
            <small>{t(short)}</small>
          </span>
        </button>
        <Checkbox
          label={t('edit.autoTone.includeLevel')}
          isChecked={includesLevel}
          onChange={(autoAlsoStraighten) => useEditor.setState({ autoAlsoStraighten })}
        />
      </div>
      <div className={panel.line}>
        <Checkbox
          label={t('edit.autoTone.label')}
          isChecked={isOn}
          disabled={isPending}
          onChange={setAutoToneEnabled}
        />
        {line && (
          <span className={styles.status} {...tooltipWhenCut}>
            {t(line)}
          </span>
        )}
      </div>
      <Amount disabled={!isOn} />
      <p className={panel.help}>{t('edit.autoTone.amountHelp')}</p>
    </div>
  );
}

function Amount({ disabled }: { disabled: boolean }) {
  const { t } = useI18n();
  const amount = useEditor(({ edit }) => edit.autoTone?.amount ?? AUTO_TONE_AMOUNT.default);
  return (
    <div
      className={styles.amount}
      onPointerDown={disabled ? undefined : () => pushImmediateHistorySnapshot()}
    >
      <span>{t('edit.amount')}</span>
      <RangeInput
        label={t('edit.amount')}
        min={AUTO_TONE_AMOUNT.min}
        max={AUTO_TONE_AMOUNT.max}
        value={amount}
        disabled={disabled}
        onChange={setAutoToneAmount}
      />
      <span>{Math.round(amount)}%</span>
    </div>
  );
}
