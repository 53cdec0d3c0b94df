import { useState, useTransition } from 'react';
import {
  type BrimloreChange,
  type BrimloreCheckResult,
  type BrimloreSettings,
  type CritiqueLanguage,
  DEFAULT_BRIMLORE_URL,
} from '../../common/services/photoReview.ts';
import { useI18n } from '../i18n/index.ts';
import { inBackground, reportFailure, useAnswer } from '../state/index.ts';
import {
  Button,
  SettingBlock,
  SettingField,
  SettingIndent,
  SettingLine,
  SettingNote,
  SettingSelect,
  SettingSwitch,
} from '../ui/index.ts';

const LANGUAGES = [
  { value: 'en', label: 'English' },
  { value: 'ja', label: '日本語' },
] as const;

export function CritiqueLanguageBlock() {
  const { t } = useI18n();
  const [language, setLanguage] = useAnswer(() => window.vexaAPI.photoReviewGetLanguage(), 'en');
  const choose = (chosen: CritiqueLanguage) => {
    setLanguage(chosen);
    inBackground(window.vexaAPI.photoReviewSetLanguage(chosen));
  };
  return (
    <SettingBlock title={t('app.settings.integrations.critique')}>
      <SettingSelect
        label={t('app.settings.integrations.critiqueLanguage')}
        help={t('app.settings.integrations.critiqueLanguageHelp')}
        value={language}
        options={LANGUAGES}
        onChange={choose}
      />
    </SettingBlock>
  );
}

async function loadBrimloreSettings(): Promise<BrimloreSettings> {
  const stored = await window.vexaAPI.photoReviewGetBrimloreSettings();
  return { ...stored, url: stored.url || DEFAULT_BRIMLORE_URL };
}

export function BrimloreBlock() {
  const { t } = useI18n();
  // Switch and address are saved together, so neither can be changed before both are known.
  const [settings, setSettings] = useAnswer<BrimloreSettings | null>(loadBrimloreSettings, null);
  const [typedToken, setTypedToken] = useState<string>();
  const change: BrimloreChange | null = settings && {
    enabled: settings.enabled,
    url: settings.url,
    token: typedToken,
  };
  const save = (changed: Partial<BrimloreChange>) => {
    if (change) inBackground(window.vexaAPI.photoReviewSetBrimloreSettings({ ...change, ...changed }));
  };
  const turn = (enabled: boolean) => {
    if (settings) setSettings({ ...settings, enabled });
    save({ enabled });
  };
  return (
    <SettingBlock title="Brimlore" isBeta isWide>
      <SettingSwitch
        label={t('app.settings.integrations.brimlore')}
        help={t('app.settings.integrations.brimloreHelp')}
        tint="purple"
        isOn={!!settings?.enabled}
        onChange={turn}
      />
      {change?.enabled && settings && (
        <SettingIndent>
          <SettingField
            label="Brimlore URL"
            placeholder={DEFAULT_BRIMLORE_URL}
            value={settings.url}
            onChange={(url) => setSettings({ ...settings, url })}
            onSave={(url) => save({ url })}
          />
          <SettingField
            label="API Token"
            type="password"
            placeholder={t('app.settings.integrations.brimloreTokenPlaceholder')}
            value={typedToken ?? settings.token}
            onChange={setTypedToken}
            onSave={() => save({})}
          />
          <ConnectionCheck change={change} />
        </SettingIndent>
      )}
    </SettingBlock>
  );
}

/** Saves first, so that it checks what the fields show. */
function ConnectionCheck({ change }: { change: BrimloreChange }) {
  const { t } = useI18n();
  const [result, setResult] = useState<BrimloreCheckResult | null>(null);
  const [isChecking, startChecking] = useTransition();
  const check = async () => {
    await window.vexaAPI.photoReviewSetBrimloreSettings(change);
    setResult(await window.vexaAPI.photoReviewCheckBrimloreConnection());
  };
  return (
    <>
      <SettingLine>
        <Button disabled={isChecking} onClick={() => startChecking(() => check().catch(reportFailure))}>
          {t(isChecking ? 'app.common.checking' : 'app.common.checkConnection')}
        </Button>
      </SettingLine>
      {result && !isChecking && (
        <SettingNote tone={result.ok ? 'good' : 'danger'}>{result.message}</SettingNote>
      )}
    </>
  );
}
