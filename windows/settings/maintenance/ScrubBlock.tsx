import { useEffect, useState } from 'react';
import { showConfirm } from '../../dialogs/index.ts';
import { useI18n } from '../../i18n/index.ts';
import { inBackground, useFileStore } from '../../state/index.ts';
import { ProgressBar, SettingAction, SettingBlock } from '../../ui/index.ts';
import { scrubbableClips } from './targets.ts';

export function ScrubBlock() {
  const { t } = useI18n();
  // The progress of the batch that was started here. The status bar shows that of others.
  const [progress, setProgress] = useState<{ completed: number; total: number }>();
  useEffect(() => window.vexaAPI.onScrubBatchProgress((now) => setProgress((begun) => begun && now)), []);
  useEffect(() => window.vexaAPI.onScrubBatchComplete(() => setProgress(undefined)), []);

  async function generate(): Promise<void> {
    const clips = scrubbableClips(useFileStore.getState());
    const count = clips.length;
    if (count === 0) return;
    if (
      !(await showConfirm({
        text: (t) => t('app.settings.scrub.confirm', { count }),
        action: 'app.common.continue',
      }))
    )
      return;
    setProgress({ completed: 0, total: count });
    window.vexaAPI.batchGenerateScrub(clips);
  }

  const title = t('app.settings.maintenance.generateScrub');
  return (
    <SettingBlock title={t('app.settings.maintenance.scrub')}>
      <SettingAction
        title={progress ? t('app.settings.maintenance.generating', progress) : title}
        help={t('app.settings.maintenance.generateScrubHelp')}
        disabled={progress !== undefined}
        onClick={() => inBackground(generate())}
      >
        {progress && <ProgressBar label={title} share={progress.completed / Math.max(1, progress.total)} />}
      </SettingAction>
    </SettingBlock>
  );
}
