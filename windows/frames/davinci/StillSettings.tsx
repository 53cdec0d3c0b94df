import { canUseNativeHeifExport, canUsePhotosAppTarget } from '../../../common/export/platformGates.ts';
import type { ExportChoices } from '../../export/index.ts';
import { useI18n } from '../../i18n/index.ts';
import { inBackground } from '../../state/index.ts';
import { Group, Hint, Select, TextField } from '../../ui/index.ts';
import { ChoiceGroup, OutputFolder } from '../controls/fields.tsx';

const FORMATS = [
  { value: 'jpg', label: 'JPEG' },
  { value: 'heif420', label: 'HEIF 10-bit (4:2:0)' },
  { value: 'heif422', label: 'HEIF 10-bit (4:2:2)' },
] as const;

/** The settings of the export dialog, in less room. */
export function StillSettings({ choices }: { choices: ExportChoices }) {
  const { t } = useI18n();
  const { settings, heif, choose } = choices;
  const isOffered = { jpg: true, heif420: heif.supported, heif422: heif.supported && heif.supports422 };
  const numberField = (key: Parameters<ExportChoices['commit']>[0], label: string) => (
    <TextField
      label={label}
      inputMode="decimal"
      isCleaned
      value={choices.textOf(key)}
      onChange={(text) => choices.type(key, text)}
      onBlur={() => choices.commit(key)}
    />
  );
  return (
    <Group label={t('davinci.photoSettings')}>
      <Select
        label={t('export.format')}
        options={FORMATS.filter(({ value }) => isOffered[value])}
        value={settings.format}
        onChange={(format) => choose({ format })}
      />
      <Select
        label={t('export.resolution')}
        options={[
          { value: 'full', label: t('davinci.fullResolution') },
          { value: '10mp', label: '10 MP' },
          { value: '2mp', label: '2 MP' },
          { value: 'custom', label: t('davinci.customLongEdge') },
        ]}
        value={settings.resolution}
        onChange={(resolution) => choose({ resolution })}
      />
      {settings.resolution === 'custom' && numberField('customPx', t('davinci.longEdgePx'))}
      <Select
        label={t('export.quality')}
        options={[
          { value: 'high', label: t('davinci.highQuality') },
          { value: 'standard', label: t('export.qualityStandard') },
          { value: 'compressed', label: t('davinci.compressed') },
          { value: 'target-size', label: t('davinci.targetSize') },
        ]}
        value={settings.quality}
        onChange={(quality) => choose({ quality })}
      />
      {settings.quality === 'target-size' && numberField('targetSizeMb', t('davinci.targetSizeMb'))}
      <Hint>{t('davinci.pipelineHint')}</Hint>
      {canUseNativeHeifExport() && !heif.supported && <Hint>{t('davinci.heifCodecHint')}</Hint>}
    </Group>
  );
}

export function StillDestination({ choices: { settings, choose } }: { choices: ExportChoices }) {
  const { t } = useI18n();
  const chooseFolder = () =>
    inBackground(window.vexaAPI.exportChooseOutputDir(), (outputDir) => outputDir && choose({ outputDir }));
  const folder = settings.target === 'folder' && (
    <OutputFolder folder={settings.outputDir} onChoose={chooseFolder} />
  );
  if (!canUsePhotosAppTarget()) return <Group label={t('extract.destination')}>{folder}</Group>;
  return (
    <>
      <ChoiceGroup
        label={t('extract.destination')}
        options={[
          { value: 'folder', label: t('export.folder') },
          { value: 'photos-app', label: t('export.photosApp') },
        ]}
        value={settings.target}
        onChoose={(target) => choose({ target })}
      />
      {folder}
    </>
  );
}
