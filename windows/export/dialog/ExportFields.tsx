/*
 * Lays out the export settings as groups of controls over one `ExportChoices` object and holds no
 * state itself. Each group shows its value from `settings` and sends a pick back as a patch.
 * Destination and folder go through `remember`, which stores at once; the other picks go through
 * `choose` and wait for the export. The number fields appear just under the option that uses them.
 */
import type { ReactNode } from 'react';
import { canUseNativeHeifExport, canUsePhotosAppTarget } from '../../../common/export/platformGates.ts';
import { useI18n } from '../../i18n/index.ts';
import { inBackground } from '../../state/index.ts';
import { Checkbox, Choices, FolderField, Group, Hint } from '../../ui/index.ts';
import { NumberField } from './controls.tsx';
import styles from './ExportFields.module.css';
import type { ExportChoices } from './useExportChoices.ts';

/**
 * Groups with a number field pass the whole object on, because `NumberField` needs its typing and
 * commit functions.
 */
interface FieldProps {
  choices: ExportChoices;
}

/** The controls of all export settings. */
export function ExportFields({ choices, formatNote }: FieldProps & { formatNote?: ReactNode }) {
  const { t } = useI18n();
  const { settings, choose } = choices;
  // The folder group depends on the target alone, so it also shows where the platform offers no
  // choice of destination.
  return (
    <div className={styles.fields}>
      {canUsePhotosAppTarget() && <Destination choices={choices} />}
      {settings.target === 'folder' && <OutputFolder choices={choices} />}
      <Resolution choices={choices} />
      <Format choices={choices}>{formatNote}</Format>
      <Quality choices={choices} />
      <Checkbox
        label={t('export.sameFilename')}
        isChecked={settings.sameName}
        onChange={(sameName) => choose({ sameName })}
      />
    </div>
  );
}

/**
 * The patch has just the target, so a chosen folder is kept while the photos app is selected and
 * is there again on the way back.
 */
function Destination({ choices: { settings, remember } }: FieldProps) {
  const { t } = useI18n();
  return (
    <Group label={t('export.destination')}>
      <Choices
        options={[
          { value: 'folder', label: t('export.folder') },
          { value: 'photos-app', label: t('export.photosApp') },
        ]}
        value={settings.target}
        onChoose={(target) => remember({ target })}
      />
      {settings.target === 'photos-app' && <Hint>{t('export.photosHint')}</Hint>}
    </Group>
  );
}

function OutputFolder({ choices: { settings, remember } }: FieldProps) {
  const { t } = useI18n();
  // An empty answer changes nothing: the former folder stays.
  const chooseFolder = () =>
    inBackground(window.vexaAPI.exportChooseOutputDir(), (outputDir) => outputDir && remember({ outputDir }));
  return (
    <Group label={t('export.outputFolder')}>
      <FolderField
        folder={settings.outputDir}
        placeholder={t('export.notSet')}
        chooseLabel={t('export.choose')}
        onChoose={chooseFolder}
      />
    </Group>
  );
}

/**
 * Choosing a preset leaves `customPx` as it is, so going back to `custom` brings up the same
 * number.
 */
function Resolution({ choices }: FieldProps) {
  const { t } = useI18n();
  const { settings, choose } = choices;
  return (
    <Group label={t('export.resolution')}>
      <Choices
        options={[
          { value: 'full', label: t('export.full') },
          { value: '2mp', label: '2 MP' },
          { value: '10mp', label: '10 MP' },
          { value: 'custom', label: t('export.custom') },
        ]}
        value={settings.resolution}
        onChoose={(resolution) => choose({ resolution })}
      />
      {settings.resolution === 'custom' && (
        <NumberField choices={choices} name="customPx" unit={t('export.longEdge')} />
      )}
      <Hint>{t('export.resolutionHint')}</Hint>
    </Group>
  );
}

/**
 * Listed in the order of display, which the filter in `Format` keeps. `as const` preserves the
 * literal values, so they can index `isOffered` and be passed on as a format.
 */
const FORMATS = [
  { value: 'jpg', label: 'JPG' },
  { value: 'heif422', label: 'HEIC 4:2:2' },
  { value: 'heif420', label: 'HEIC 4:2:0' },
] as const;

function Format({ choices: { settings, heif, choose }, children }: FieldProps & { children: ReactNode }) {
  const { t } = useI18n();
  // With HEIF supported but not 4:2:2, JPG and HEIC 4:2:0 remain. `useExportChoices` lowers
  // `settings.format` by the same rule, from `heif422` to `heif420` here, so the selected value is
  // among the options.
  const isOffered = { jpg: true, heif422: heif.supported && heif.supports422, heif420: heif.supported };
  // The hint hangs on the platform gate and not on `heif.supported`, so a failed trial encode can
  // still show its reason.
  return (
    <Group label={t('export.format')}>
      <Choices
        options={FORMATS.filter(({ value }) => isOffered[value])}
        value={settings.format}
        onChoose={(format) => choose({ format })}
      />
      {canUseNativeHeifExport() && (
        <Hint>
          {heif.supported
            ? t('export.heifAllSupported')
            : t('export.heifUnavailableReason', { reason: heif.error || 'HEIF codec unavailable' })}
        </Hint>
      )}
      {children}
    </Group>
  );
}

function Quality({ choices }: FieldProps) {
  const { t } = useI18n();
  const { settings, choose } = choices;
  // While the typed size is below the minimum, `targetSizeMb` keeps its last value; leaving the
  // field commits a clamped one.
  return (
    <Group label={t('export.quality')}>
      <Choices
        isGrid
        options={[
          { value: 'high', label: t('export.qualityHigh') },
          { value: 'standard', label: t('export.qualityStandard') },
          { value: 'compressed', label: t('export.qualityCompressed') },
          { value: 'target-size', label: 'Max MB' },
        ]}
        value={settings.quality}
        onChoose={(quality) => choose({ quality })}
      />
      {settings.quality === 'target-size' && (
        <>
          <NumberField choices={choices} name="targetSizeMb" unit={t('export.underMb')} />
          <Hint>{t('export.targetSizeHint')}</Hint>
        </>
      )}
    </Group>
  );
}
