/*
 * Renders a button that opens the remote panel in a popover, and holds the server status for both.
 * The status is read once at mount, so the button can show a running server before the panel is
 * opened. Later updates come from the panel.
 */
import { Wifi } from 'lucide-react';
import { useEffect, useId, useState } from 'react';
import type { RemoteWebStatus } from '../../common/remote/remoteWeb.ts';
import { inBackground } from '../state/index.ts';
import { IconButton, Popover } from '../ui/index.ts';
import styles from './RemotePanel.module.css';
import { REMOTE_TITLE, RemotePanel } from './RemotePanel.tsx';

/** Lit while the server runs. */
export function RemoteWebButton() {
  const id = useId();
  // React keeps the setter the same between renders, so the panel's polling isn't restarted by
  // them.
  const [status, setStatus] = useState<RemoteWebStatus>();
  useEffect(() => inBackground(window.vexaAPI.remoteWebStatus(), setStatus), []);
  return (
    <span className={styles.opener} data-running={status?.running}>
      <IconButton icon={Wifi} label={REMOTE_TITLE} popoverTarget={id} />
      <Popover id={id} label={REMOTE_TITLE} width={320} align="end">
        <RemotePanel status={status} onStatus={setStatus} />
      </Popover>
    </span>
  );
}
