import { useState, useTransition } from 'react';
import {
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

const save = (settings: BrimloreSettings) =>
  inBackground(window.vexaAPI.photoReviewSetBrimloreSettings(settings));

export function BrimloreBlock() {
  const { t } = useI18n();
  // Each save sends all three values, so nothing can be changed before they are known.
  const [settings, setSettings] = useAnswer<BrimloreSettings | null>(loadBrimloreSettings, null);
  const turn = (enabled: boolean) => {
    if (!settings) return;
    setSettings({ ...settings, enabled });
    save({ ...settings, enabled });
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
      {settings?.enabled && (
        <SettingIndent>
          <SettingField
            label="Brimlore URL"
            placeholder={DEFAULT_BRIMLORE_URL}
            value={settings.url}
            onChange={(url) => setSettings({ ...settings, url })}
            onSave={(url) => save({ ...settings, url })}
          />
          <SettingField
            label="API Token"
            type="password"
            placeholder={t('app.settings.integrations.brimloreTokenPlaceholder')}
            value={settings.token}
            onChange={(token) => setSettings({ ...settings, token })}
            onSave={(token) => save({ ...settings, token })}
          />
          <ConnectionCheck settings={settings} />
        </SettingIndent>
      )}
    </SettingBlock>
  );
}

/** Saves first, so that it checks what the fields show. */
function ConnectionCheck({ settings }: { settings: BrimloreSettings }) {
  const { t } = useI18n();
  const [result, setResult] = useState<BrimloreCheckResult | null>(null);
  const [isChecking, startChecking] = useTransition();
  const check = async () => {
    await window.vexaAPI.photoReviewSetBrimloreSettings(settings);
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
