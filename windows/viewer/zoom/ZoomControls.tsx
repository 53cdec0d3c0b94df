import { RotateCcw } from 'lucide-react';
import { useI18n } from '../../i18n/index.ts';
import { useFileStore } from '../../state/index.ts';
import { formatPixelSize, InfoHelpButton, showHelp } from '../../still/index.ts';
import { Checkbox, IconButton, RangeInput, Select, tooltip } from '../../ui/index.ts';
import { currentGeometry, useStillGeometry } from '../stillGeometry.ts';
import { useViewerStore } from '../viewerStore.ts';
import styles from './Zoom.module.css';
import { zoomForDisplayPercent, zoomPercentages } from './zoom.ts';
import { applyPreviewZoom, resetZoom, zoomToPercent } from './zoomActions.ts';

const FIXED_ZOOMS = [1.5, 2, 2.5, 3, 3.5, 4, 4.5, 5];

export function ZoomControls() {
  return (
    <>
      <ZoomSlider />
      <div className={styles.row}>
        <DefaultZoom />
        <CentreOnFocus />
        <ZoomHelp />
      </div>
    </>
  );
}

function ZoomSlider() {
  const { t } = useI18n();
  const zoom = useViewerStore((viewer) => viewer.zoom);
  const { fitPercent } = useStillGeometry();
  const hasDefault = useFileStore(
    (store) => store.initialPreviewZoomMode === 'slider' || store.initialPreviewZoom > 1,
  );
  const { percent, min, max } = zoomPercentages(zoom, fitPercent);
  const isAt100 = Math.abs(zoomForDisplayPercent(100, fitPercent) - zoom) <= 0.01;
  return (
    <div className={styles.row}>
      <span aria-hidden>-</span>
      <RangeInput label={t('preview.zoom')} min={min} max={max} value={percent} onChange={zoomToPercent} />
      <span aria-hidden>+</span>
      <button
        type="button"
        className={styles.percent}
        {...tooltip(t('preview.originalZoom'))}
        onClick={() => (isAt100 ? applyPreviewZoom(1) : zoomToPercent(100))}
      >
        {percent}%
      </button>
      {hasDefault && <IconButton icon={RotateCcw} label={t('preview.resetZoom')} onClick={resetZoom} />}
    </div>
  );
}

function DefaultZoom() {
  const { t } = useI18n();
  const chosen = useFileStore(({ initialPreviewZoomMode: mode, initialPreviewZoom }) =>
    mode === 'slider' ? mode : String(initialPreviewZoom),
  );
  const options = [
    { value: '1', label: t('preview.fit') },
    ...FIXED_ZOOMS.map((zoom) => ({ value: String(zoom), label: `${zoom.toFixed(1)}x` })),
    { value: 'slider', label: t('preview.slider') },
  ];
  return <Select label={t('preview.default')} value={chosen} options={options} onChange={chooseDefault} />;
}

function chooseDefault(choice: string): void {
  const store = useFileStore.getState();
  store.setInitialPreviewZoomMode(choice === 'slider' ? choice : 'fixed');
  const { percent } = zoomPercentages(useViewerStore.getState().zoom, currentGeometry().fitPercent);
  if (choice === 'slider') store.setInitialPreviewZoomPercent(percent);
  else store.setInitialPreviewZoom(Number(choice));
}

function CentreOnFocus() {
  const { t } = useI18n();
  const isOn = useFileStore(({ centerOnAfPoint }) => centerOnAfPoint);
  return (
    <span {...tooltip(t('preview.centerAf'))}>
      <Checkbox label="AF" isChecked={isOn} onChange={useFileStore.getState().setCenterOnAfPoint} />
    </span>
  );
}

function ZoomHelp() {
  const { t } = useI18n();
  const { referenceSize, layout, differsFromReference } = useStillGeometry();
  const help = [
    t('preview.zoomHelp1'),
    t('preview.zoomHelp2'),
    t('preview.zoomHelp3'),
    t('preview.zoomHelp4'),
    `Reference: ${formatPixelSize(referenceSize)}\nPreview: ${formatPixelSize(layout?.displaySize)}`,
  ].join('\n\n');
  const warning = t('preview.sourceWarning');
  return (
    <span className={styles.help}>
      {differsFromReference && (
        <button
          type="button"
          className={styles.warning}
          aria-label={warning}
          {...tooltip(help)}
          onClick={(event) => showHelp(event, warning, help)}
        >
          {/* The help's ❗, in a character that every system has. */}!
        </button>
      )}
      <InfoHelpButton title={help} ariaLabel={t('preview.zoomInformation')} />
    </span>
  );
}
