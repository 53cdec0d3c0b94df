import { useEffect, useState } from 'react';
import { ProgressBar } from '../ui/index.ts';
import { Busy } from './Notice.tsx';
import styles from './TransferReport.module.css';

/** Shown while an import or organize run of this window is applied. */
export function TransferProgress({ label }: { label: string }) {
  const [share, setShare] = useState(0);
  useEffect(() => window.vexaAPI.onTransferProgress(setShare), []);
  return (
    <div className={styles.report}>
      <Busy label={label} />
      <ProgressBar label={label} share={share} />
    </div>
  );
}
