/*
 * Shows and stores the mode and port of the remote web server. The stored values come from
 * useStoredSettings, while an unsaved edit lives apart in `typed` and wins over the stored port.
 * Changing the mode saves at once, together with the port text then in the field; the port alone
 * is saved by Enter or the button.
 */
import { useState } from 'react';
import {
  normalizeRemoteWebPort,
  REMOTE_WEB_DEFAULT_PORT,
  REMOTE_WEB_PORTS,
} from '../../common/remote/remoteWeb.ts';
import { useI18n } from '../i18n/index.ts';
import { Button, Hint, Row, Select, TextField } from '../ui/index.ts';
import { Box } from './Box.tsx';
import { useStoredSettings } from './useStoredSettings.ts';

/** To be mounted afresh when the server starts or stops: a start may store another port. */
export function PortBox({ isRunning }: { isRunning: boolean }) {
  const { t } = useI18n();
  const { remoteWebPortGetSettings, remoteWebPortSetSettings } = window.vexaAPI;
  const { settings, save, saveState, isLocked } = useStoredSettings(
    remoteWebPortGetSettings,
    remoteWebPortSetSettings,
  );
  const [typed, setTyped] = useState<string>();
  const mode = settings?.mode ?? 'auto';
  // An emptied field stays empty, since `??` passes over null and undefined only, not over ''.
  const portText = typed ?? String(settings?.port ?? REMOTE_WEB_DEFAULT_PORT);
  const disabled = isLocked || isRunning;
  // The edit is dropped only after the store has answered, so a failed save keeps the typed text.
  // The field then shows the port as stored, which may differ from what was typed.
  const savePort = (newMode = mode) =>
    save({ mode: newMode, port: normalizeRemoteWebPort(portText) }, () => setTyped(undefined));

  return (
    <Box title={t('remote.port')} summary={mode} saveState={saveState}>
      <Select
        label={t('remote.mode')}
        value={mode}
        options={[
          { value: 'auto', label: t('remote.auto') },
          { value: 'manual', label: t('remote.manual') },
        ]}
        onChange={savePort}
        disabled={disabled}
      />
      <Row>
        <TextField
          label={t('remote.port')}
          type="number"
          {...REMOTE_WEB_PORTS}
          value={portText}
          onChange={setTyped}
          onEnter={() => savePort()}
          disabled={disabled}
        />
        <Button disabled={disabled} onClick={() => savePort()}>
          {t('remote.set')}
        </Button>
      </Row>
      {isRunning && <Hint>{t('remote.stopBeforePort')}</Hint>}
    </Box>
  );
}
