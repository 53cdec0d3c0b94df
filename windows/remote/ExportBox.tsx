import { useState } from 'react';
import {
  DEFAULT_EXPORT_SETTINGS,
  EXPORT_CUSTOM_PX_MAX,
  EXPORT_CUSTOM_PX_MIN,
  EXPORT_TARGET_SIZE_MB_MAX,
  EXPORT_TARGET_SIZE_MB_MIN,
} from '../../common/export/exportSettings.ts';
import { canUseNativeHeifExport, canUsePhotosAppTarget } from '../../common/export/platformGates.ts';
import type { RemoteExportSettings } from '../../common/remote/remoteWeb.ts';
import { useI18n } from '../i18n/index.ts';
import { inBackground } from '../state/index.ts';
import { Button, Hint, Row, Select, TextField, tooltip } from '../ui/index.ts';
import { Box } from './Box.tsx';
import styles from './RemotePanel.module.css';
import { useStoredSettings } from './useStoredSettings.ts';

interface FieldProps {
  settings: RemoteExportSettings;
  change: (change: Partial<RemoteExportSettings>) => void;
  disabled: boolean;
}

const FORMATS = [
  { value: 'jpg', label: 'JPEG' },
  { value: 'heif422', label: 'HEIF 4:2:2' },
  { value: 'heif420', label: 'HEIF 4:2:0' },
] as const;

export function ExportBox() {
  const { t } = useI18n();
  const stored = useStoredSettings(
    window.vexaAPI.remoteWebExportGetSettings,
    window.vexaAPI.remoteWebExportSetSettings,
  );
  const { settings = DEFAULT_EXPORT_SETTINGS, isLocked: disabled } = stored;
  const change: FieldProps['change'] = (changed) => stored.save({ ...settings, ...changed });
  const field = { settings, change, disabled };
  return (
    <Box title={t('remote.mobileExport')} summary={t('remote.remoteDefault')} saveState={stored.saveState}>
      <Resolution {...field} />
      <Select
        label={t('export.format')}
        value={settings.format}
        options={FORMATS.filter(({ value }) => value === 'jpg' || canUseNativeHeifExport())}
        onChange={(format) => change({ format })}
        disabled={disabled}
      />
      <Quality {...field} />
      <Destination {...field} />
    </Box>
  );
}

function Resolution({ settings, change, disabled }: FieldProps) {
  const { t } = useI18n();
  return (
    <>
      <Select
        label={t('export.resolution')}
        value={settings.resolution}
        options={[
          { value: 'full', label: t('export.full') },
          { value: '2mp', label: '2 MP' },
          { value: '10mp', label: '10 MP' },
          { value: 'custom', label: t('export.custom') },
        ]}
        onChange={(resolution) => change({ resolution })}
        disabled={disabled}
      />
      {settings.resolution === 'custom' && (
        <NumberField
          label={t('export.longEdge')}
          range={{ min: EXPORT_CUSTOM_PX_MIN, max: EXPORT_CUSTOM_PX_MAX, step: 1 }}
          value={settings.customPx}
          onDone={(customPx) => change({ customPx })}
        />
      )}
    </>
  );
}

function Quality({ settings, change, disabled }: FieldProps) {
  const { t } = useI18n();
  return (
    <>
      <Select
        label={t('export.quality')}
        value={settings.quality}
        options={[
          { value: 'high', label: t('davinci.highQuality') },
          { value: 'standard', label: t('export.qualityStandard') },
          { value: 'compressed', label: t('davinci.compressed') },
          { value: 'target-size', label: t('davinci.targetSize') },
        ]}
        onChange={(quality) => change({ quality })}
        disabled={disabled}
      />
      {settings.quality === 'target-size' && (
        <NumberField
          label={t('remote.targetMb')}
          range={{ min: EXPORT_TARGET_SIZE_MB_MIN, max: EXPORT_TARGET_SIZE_MB_MAX, step: 0.1 }}
          value={settings.targetSizeMb}
          onInput={(targetSizeMb) => change({ targetSizeMb })}
        />
      )}
    </>
  );
}

function Destination({ settings, change, disabled }: FieldProps) {
  const { t } = useI18n();
  const targets = [
    { value: 'folder', label: t('export.folder') },
    { value: 'photos-app', label: t('export.photosApp') },
  ] as const;
  const chooseFolder = () =>
    inBackground(
      window.vexaAPI.exportChooseOutputDir(),
      (outputDir) => outputDir && change({ outputDir, target: 'folder' }),
    );
  return (
    <>
      <Select
        label={t('remote.saveTo')}
        value={settings.target}
        options={targets.filter(({ value }) => value === 'folder' || canUsePhotosAppTarget())}
        onChange={(target) => change({ target })}
        disabled={disabled}
      />
      {settings.target === 'photos-app' ? (
        <Hint>{t('remote.photosHint')}</Hint>
      ) : (
        <Row>
          <span className={styles.folderLabel}>{t('export.folder')}</span>
          <span className={styles.folder} {...(settings.outputDir && tooltip(settings.outputDir))}>
            <bdi>{settings.outputDir || t('export.notSet')}</bdi>
          </span>
          <Button disabled={disabled} onClick={chooseFolder}>
            {t('remote.select')}
          </Button>
        </Row>
      )}
    </>
  );
}

interface NumberFieldProps {
  label: string;
  range: { min: number; max: number; step: number };
  value: number;
  /** At each key. */
  onInput?: (value: number) => void;
  /** At Enter, and when the field is left. */
  onDone?: (value: number) => void;
}

/** What is being typed stays as it is; the stored value is shown when the typing ends. */
function NumberField({ label, range, value, onInput, onDone }: NumberFieldProps) {
  const [typed, setTyped] = useState<string>();
  const finish = () => {
    if (typed !== undefined) onDone?.(Number(typed));
    setTyped(undefined);
  };
  return (
    <TextField
      label={label}
      type="number"
      {...range}
      value={typed ?? String(value)}
      onChange={(text) => {
        setTyped(text);
        onInput?.(Number(text));
      }}
      onEnter={finish}
      onBlur={finish}
    />
  );
}
