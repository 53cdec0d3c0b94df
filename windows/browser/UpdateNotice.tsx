import { useEffect, useState } from 'react';
import { inBackground } from '../state/index.ts';
import styles from './UpdateNotice.module.css';

interface Update {
  version: string;
  url: string;
}

/** Announces a newer version and links to it. */
export function UpdateNotice() {
  const [update, setUpdate] = useState<Update>();

  useEffect(() => {
    inBackground(window.vexaAPI.appUpdateCheck(), ({ updateAvailable, latestVersion, downloadUrl }) => {
      if (updateAvailable && latestVersion && downloadUrl)
        setUpdate({ version: latestVersion, url: downloadUrl });
    });
  }, []);

  if (!update) return null;
  const open = () => inBackground(window.vexaAPI.appUpdateOpenDownload(update.url));
  return (
    <button type="button" lang="ja" className={styles.notice} onClick={open}>
      <strong>最新バージョンあり</strong>
      {`v${update.version} を利用できます`}
    </button>
  );
}
