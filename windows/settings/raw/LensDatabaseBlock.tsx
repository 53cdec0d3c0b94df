import { useState } from 'react';
import { messageOf } from '../../../common/base/errors.ts';
import type { LensfunDbStatus } from '../../../common/decoding/lensDatabase.ts';
import { showAlert, showConfirm } from '../../dialogs/index.ts';
import { useI18n } from '../../i18n/index.ts';
import { inBackground, useAnswer } from '../../state/index.ts';
import { Button, SettingBlock, SettingHelp, SettingLine, SettingNote, ValueRow } from '../../ui/index.ts';
import { useBusy } from '../useSetting.ts';

export function LensDatabaseBlock() {
  const { t } = useI18n();
  const { vexaAPI } = window;
  const [status, setStatus] = useAnswer<LensfunDbStatus | null>(vexaAPI.rawGetLensfunDbStatus, null);
  const [isBusy, whileBusy] = useBusy();
  const [refusal, setRefusal] = useState<string>();

  async function importFolder(): Promise<void> {
    const [folder] = (await vexaAPI.selectFolder()) ?? [];
    if (!folder) return;
    setRefusal(undefined);
    try {
      setStatus(await whileBusy(vexaAPI.rawImportLensfunDb(folder)));
      await showAlert({ text: (t) => t('app.raw.lensfun.imported') });
    } catch (failure) {
      const error = messageOf(failure);
      setRefusal(error);
      await showAlert({ text: (t) => t('app.raw.lensfun.importFailed', { error }) });
    }
  }

  async function reset(): Promise<void> {
    if (
      !(await showConfirm({
        text: (t) => t('app.raw.lensfun.resetConfirm'),
        action: 'app.raw.lensfun.reset',
      }))
    )
      return;
    setRefusal(undefined);
    setStatus(await whileBusy(vexaAPI.rawResetLensfunDb()));
  }

  return (
    <SettingBlock title={t('app.raw.lensfun.title')} help={t('app.raw.lensfun.help')} isWide>
      <Facts status={status} />
      <SettingLine>
        <Button disabled={isBusy} onClick={() => inBackground(importFolder())}>
          {t('app.raw.lensfun.import')}
        </Button>
        <Button disabled={isBusy || !status?.hasOverride} onClick={() => inBackground(reset())}>
          {t('app.raw.lensfun.reset')}
        </Button>
        <Button disabled={isBusy} onClick={() => inBackground(vexaAPI.rawGetLensfunDbStatus(), setStatus)}>
          {t('app.common.refresh')}
        </Button>
      </SettingLine>
      {refusal && <SettingNote tone="danger">{refusal}</SettingNote>}
      <SettingHelp>{t('app.raw.lensfun.importHelp')}</SettingHelp>
    </SettingBlock>
  );
}

function Facts({ status }: { status: LensfunDbStatus | null }) {
  const { t, language } = useI18n();
  const date =
    status?.updatedAtIso &&
    new Date(status.updatedAtIso).toLocaleDateString(language, {
      year: 'numeric',
      month: '2-digit',
      day: '2-digit',
    });
  return (
    <div>
      <ValueRow label={t('app.raw.lensfun.source')}>
        {t(`app.raw.lensfun.source.${status?.source ?? 'missing'}`)}
      </ValueRow>
      <ValueRow label={t('app.raw.lensfun.updated')}>{date || t('app.common.unknown')}</ValueRow>
      <ValueRow label={t('app.raw.lensfun.path')}>{status?.path ?? t('app.common.notSet')}</ValueRow>
    </div>
  );
}
