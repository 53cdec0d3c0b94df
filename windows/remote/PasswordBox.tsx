import { useState } from 'react';
import { useI18n } from '../i18n/index.ts';
import { Button, Checkbox, Hint, Row, Select, TextField } from '../ui/index.ts';
import { Box } from './Box.tsx';
import styles from './RemotePanel.module.css';
import { type SaveState, useStoredSettings } from './useStoredSettings.ts';

/** Stands in the field for a stored password, which no window ever learns. */
const MASK = '•'.repeat(19);

export function PasswordBox() {
  const { t } = useI18n();
  const { remoteWebAuthGetSettings, remoteWebAuthSetSettings } = window.vexaAPI;
  const { settings, save, saveState, isLocked } = useStoredSettings(
    remoteWebAuthGetSettings,
    remoteWebAuthSetSettings,
  );
  const isSet = settings?.passwordSet ?? false;
  return (
    <Box
      title={t('remote.authentication')}
      summary={t(settings?.effective ? 'remote.protected' : 'remote.off')}
      saveState={saveState}
    >
      <Checkbox
        label={t('remote.requirePassword')}
        isChecked={settings?.enabled ?? false}
        onChange={(enabled) => save({ enabled })}
        disabled={isLocked}
      />
      <Select
        label={t('remote.scope')}
        value={settings?.mode ?? 'always'}
        options={[
          { value: 'outside', label: t('remote.outside') },
          { value: 'always', label: t('remote.always') },
        ]}
        onChange={(mode) => save({ mode })}
        disabled={isLocked}
      />
      <PasswordField
        isSet={isSet}
        saveState={saveState}
        onSet={(password, done) => save({ password }, done)}
      />
      {isSet && (
        <Button disabled={isLocked} onClick={() => save({ clearPassword: true })}>
          {t('remote.clearPassword')}
        </Button>
      )}
      <Hint>{t('remote.scopeHint')}</Hint>
    </Box>
  );
}

interface PasswordFieldProps {
  isSet: boolean;
  saveState: SaveState;
  onSet: (password: string, afterSave: () => void) => void;
}

function PasswordField({ isSet, saveState, onSet }: PasswordFieldProps) {
  const { t } = useI18n();
  const [typed, setTyped] = useState<string>();
  const setPassword = () => typed && onSet(typed, () => setTyped(undefined));
  const buttonTexts = { idle: t('remote.set'), saving: '...', saved: `✓ ${t('remote.saved')}` };
  return (
    <div className={styles.password} data-saved={saveState === 'saved'}>
      <p>
        {t('remote.password')}{' '}
        <span data-tone={isSet ? 'good' : 'warning'}>
          {t(isSet ? 'remote.passwordSet' : 'remote.passwordNotSet')}
        </span>
      </p>
      <Row>
        <TextField
          label={t('remote.password')}
          isLabelHidden
          type="password"
          placeholder={t(isSet ? 'remote.newPassword' : 'remote.enterPassword')}
          value={typed ?? (isSet ? MASK : '')}
          onFocus={() => setTyped(typed ?? '')}
          onBlur={() => setTyped(typed || undefined)}
          onChange={(text) => setTyped(typed === undefined ? text.replaceAll('•', '') : text)}
          onEnter={setPassword}
          disabled={saveState === 'saving'}
        />
        <Button disabled={!typed || saveState === 'saving'} onClick={setPassword}>
          {buttonTexts[saveState]}
        </Button>
      </Row>
    </div>
  );
}
