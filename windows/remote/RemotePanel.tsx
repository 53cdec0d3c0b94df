/*
 * Builds the panel that starts and stops the remote web server and holds the boxes of its
 * settings. The status belongs to the parent: the panel polls the main process for it and passes
 * each answer up through `onStatus`, and Head does the same with the answer to a start or stop.
 * The port box is keyed by the port in that status, so another port mounts it afresh and has it
 * read its settings again.
 */
import { useEffect, useState } from 'react';
import { messageOf } from '../../common/base/errors.ts';
import type { RemoteWebStatus } from '../../common/remote/remoteWeb.ts';
import { useI18n } from '../i18n/index.ts';
import { inBackground, useFileStore } from '../state/index.ts';
import { Button, Hint, Select } from '../ui/index.ts';
import { AddressBox } from './AddressBox.tsx';
import { Box } from './Box.tsx';
import { ExportBox } from './ExportBox.tsx';
import { PasswordBox } from './PasswordBox.tsx';
import { PortBox } from './PortBox.tsx';
import styles from './RemotePanel.module.css';

export const REMOTE_TITLE = 'Remote WebUI';
const STATUS_INTERVAL_MS = 5000;

interface RemotePanelProps {
  status: RemoteWebStatus | undefined;
  onStatus: (status: RemoteWebStatus) => void;
}

/** Mounted at each opening, and so reads all its settings afresh. */
export function RemotePanel({ status, onStatus }: RemotePanelProps) {
  // Asks once at mount and then every 5000 ms until the panel is unmounted. `onStatus` has to keep
  // its identity between renders, or each render would restart the timer and ask again at once.
  useEffect(() => {
    const refresh = () => inBackground(window.vexaAPI.remoteWebStatus(), onStatus);
    const timer = setInterval(refresh, STATUS_INTERVAL_MS);
    refresh();
    return () => clearInterval(timer);
  }, [onStatus]);
  return (
    <div className={styles.panel}>
      <Head status={status} onStatus={onStatus} />
      <PortBox key={status?.port} isRunning={status?.running ?? false} />
      <PasswordBox />
      <OpenModeBox />
      <ExportBox />
      {status?.url && <AddressBox url={status.url} localUrl={status.localUrl} host={status.host} />}
    </div>
  );
}

function Head({ status, onStatus }: RemotePanelProps) {
  const { t } = useI18n();
  const [isBusy, setIsBusy] = useState(false);
  const [error, setError] = useState('');
  // The call answers with the new status, so the panel needn't wait for the next poll. A failure
  // leaves the status as it was and shows its message until the next press. The button is disabled
  // meanwhile, which keeps a second press from sending another call.
  const toggleServer = async () => {
    setIsBusy(true);
    setError('');
    try {
      onStatus(await (status?.running ? window.vexaAPI.remoteWebStop() : window.vexaAPI.remoteWebStart()));
    } catch (failure) {
      setError(messageOf(failure));
    }
    setIsBusy(false);
  };
  return (
    <div>
      <header className={styles.head}>
        <div>
          <h2>{REMOTE_TITLE}</h2>
          <output>
            {status?.running
              ? `${status.host}:${status.port} / ${status.clientCount} client`
              : t('remote.stopped')}
          </output>
        </div>
        <Button kind={status?.running ? 'danger' : 'primary'} disabled={isBusy} onClick={toggleServer}>
          {t(status?.running ? 'remote.stop' : 'remote.start')}
        </Button>
      </header>
      <Hint>{t('toolbar.remoteDescription')}</Hint>
      {error && (
        <p className={styles.error} role="alert">
          {error}
        </p>
      )}
    </div>
  );
}

function OpenModeBox() {
  const { t } = useI18n();
  const mode = useFileStore(({ remoteOpenMode }) => remoteOpenMode);
  return (
    <Box title={t('remote.default')} summary={t('remote.thumbnailTap')}>
      <Select
        label={t('remote.openMode')}
        value={mode}
        options={[
          { value: 'preview', label: t('remote.preview') },
          { value: 'edit', label: t('remote.edit') },
        ]}
        onChange={(remoteOpenMode) => {
          // The store is set before the save, so the select shows the choice without waiting for
          // the main process.
          useFileStore.getState().setRemoteOpenMode(remoteOpenMode);
          inBackground(window.vexaAPI.saveUiState({ remoteOpenMode }));
        }}
      />
    </Box>
  );
}
