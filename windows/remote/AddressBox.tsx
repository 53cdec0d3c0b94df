import { showPrompt } from '../dialogs/index.ts';
import { useI18n } from '../i18n/index.ts';
import { Button, Hint, Row, tooltip } from '../ui/index.ts';
import styles from './RemotePanel.module.css';
import { useMoment } from './useStoredSettings.ts';

const COPIED_MS = 1600;

export function AddressBox({ url, localUrl, host }: { url: string; localUrl: string | null; host: string }) {
  const { t } = useI18n();
  const [isCopied, setIsCopied] = useMoment(COPIED_MS);
  const address = localUrl ?? url;
  const offerByHand = () =>
    showPrompt({
      text: () => 'Remote WebUI URL',
      action: 'edit.ok',
      field: { label: 'remote.copyUrl', text: address },
    });
  return (
    <div className={styles.address}>
      <p>{address}</p>
      {localUrl && <Hint>{`IP: ${url} ${t('toolbar.ipFallback')}`}</Hint>}
      <Row>
        <Button
          onClick={() => navigator.clipboard.writeText(address).then(() => setIsCopied(true), offerByHand)}
        >
          {t(isCopied ? 'remote.copied' : 'remote.copyUrl')}
        </Button>
        <Button
          {...tooltip(t('remote.openLocal'))}
          onClick={() => window.open(url.replace(`//${host}`, '//localhost'))}
        >
          {t('remote.open')}
        </Button>
      </Row>
    </div>
  );
}
