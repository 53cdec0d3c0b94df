// The two steps of taking stills from a timeline that the user has graded.
import type { DaVinciPlace } from '../../../common/video/frameExtraction.ts';
import { useI18n } from '../../i18n/index.ts';
import { Button, Group, Hint } from '../../ui/index.ts';
import { ChoiceGroup, LutSwitch } from '../controls/fields.tsx';
import type { Clip } from '../useClip.ts';
import type { Grading } from './useGrading.ts';

export type DaVinciAction = 'currentFrame' | 'range';

export function SendStep({ clip, grading: { isSending, send } }: { clip: Clip; grading: Grading }) {
  const { t } = useI18n();
  const notes = [t('davinci.sendHint'), ...(clip.lutPath ? [t('davinci.lutWillApply')] : [])];
  return (
    <Group label={t('davinci.step', { number: 1 })}>
      <Hint isLead>{t('davinci.stepSend')}</Hint>
      <LutSwitch clip={clip} />
      <Button kind="primary" disabled={isSending} onClick={send}>
        {t(isSending ? 'davinci.sending' : 'davinci.send')}
      </Button>
      <Hint>{notes.join(' ')}</Hint>
    </Group>
  );
}

interface ExportStepProps {
  place: DaVinciPlace;
  action: DaVinciAction;
  onChoose: (action: DaVinciAction) => void;
}

export function ExportStep({ place, action, onChoose }: ExportStepProps) {
  const { t } = useI18n();
  return (
    <ChoiceGroup
      label={t('davinci.step', { number: 2 })}
      options={[
        { value: 'currentFrame', label: t('extract.currentSummary'), hint: t('davinci.viewerFrameHint') },
        { value: 'range', label: t('davinci.rangeAction'), hint: t('davinci.rangeActionHint') },
      ]}
      value={action}
      onChoose={onChoose}
    >
      <Hint isLead>{t('davinci.stepExport')}</Hint>
      <Hint>{`PJ: ${place.projectName} / TL: ${place.timelineName}`}</Hint>
    </ChoiceGroup>
  );
}
