import { Images } from 'lucide-react';
import { Button, EmptyState, ProgressBar, ProgressRing } from '../index.ts';
import styles from './Gallery.module.css';

export function Feedback() {
  return (
    <>
      <div className={styles.row}>
        <ProgressRing label="Scanning" />
        Scanning…
        <ProgressRing label="Exporting" share={0.4} />
        Export 4/10
      </div>
      <ProgressBar label="Exporting" share={0.4} />
      <div className={styles.panel}>
        <EmptyState
          icon={Images}
          title="No folder yet"
          hint="Add the folder that holds your pictures. They stay where they are."
        >
          <Button kind="primary">Add folder</Button>
        </EmptyState>
      </div>
    </>
  );
}
