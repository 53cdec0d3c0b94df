import { useEffect, useState } from 'react';
import { showAlert } from '../dialogs/index.ts';
import { useI18n } from '../i18n/index.ts';
import { inBackground, useAnswer, useFileStore } from '../state/index.ts';
import { Button, SettingBlock, SettingField, SettingLine, SettingSwitch } from '../ui/index.ts';
import styles from './LightroomSettings.module.css';
import { loadLightroomStatus } from './status.ts';

/** Switch and connection are kept in the window's store, where the cards' menu finds them. */
export function LightroomSettings() {
  const { t } = useI18n();
  const { vexaAPI } = window;
  const isEnabled = useFileStore((store) => store.lightroomEnabled);
  const setEnabled = useFileStore((store) => store.setLightroomEnabled);
  const [apiKey, setApiKey] = useAnswer(() => vexaAPI.lightroomGetApiKey(), '');
  useEffect(() => inBackground(loadLightroomStatus()), []);

  return (
    <SettingBlock title="Lightroom" isBeta>
      <SettingSwitch
        label={t('app.settings.integrations.lightroom')}
        help={t('app.settings.integrations.lightroomHelp')}
        isOn={isEnabled}
        onChange={(isOn) => inBackground(vexaAPI.lightroomSetEnabled(isOn), () => setEnabled(isOn))}
      />
      {isEnabled && (
        <SettingField
          label="Adobe API Key (Client ID)"
          placeholder={t('app.settings.integrations.adobeApiKeyPlaceholder')}
          value={apiKey}
          onChange={setApiKey}
          onSave={(text) => inBackground(vexaAPI.lightroomSetApiKey(text))}
        />
      )}
      {isEnabled && apiKey && <Connection />}
    </SettingBlock>
  );
}

function Connection() {
  const { t } = useI18n();
  const isConnected = useFileStore((store) => store.lightroomConnected);
  const [isConnecting, setIsConnecting] = useState(false);
  const startConnecting = () => {
    setIsConnecting(true);
    inBackground(connect().finally(() => setIsConnecting(false)));
  };
  return (
    <SettingLine>
      {isConnected ? (
        <>
          <span className={styles.connected} role="status">
            {t('app.common.connected')}
          </span>
          <Button onClick={() => inBackground(disconnect())}>{t('app.common.disconnect')}</Button>
        </>
      ) : (
        <>
          <Button kind="primary" disabled={isConnecting} onClick={startConnecting}>
            {t(isConnecting ? 'app.common.connecting' : 'app.settings.integrations.connectLightroom')}
          </Button>
          {isConnecting && (
            <Button onClick={() => inBackground(cancelConnecting())}>{t('common.cancel')}</Button>
          )}
        </>
      )}
    </SettingLine>
  );
}

let lastAttempt = 0;

/**
 * Connects, also when the settings are closed meanwhile. An attempt that the user has cancelled or repeated fails
 * silently.
 */
async function connect(): Promise<void> {
  const attempt = ++lastAttempt;
  const answer = await window.vexaAPI.lightroomConnect();
  if (answer.success) useFileStore.getState().setLightroomConnected(true);
  else if (attempt === lastAttempt)
    void showAlert({ text: (t) => t('app.common.connectionFailed', { error: answer.error }) });
}

async function cancelConnecting(): Promise<void> {
  lastAttempt++;
  await window.vexaAPI.lightroomDisconnect();
}

async function disconnect(): Promise<void> {
  await window.vexaAPI.lightroomDisconnect();
  useFileStore.getState().setLightroomConnected(false);
}
