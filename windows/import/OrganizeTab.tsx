/*
 * Renders the form for the organize settings: source folder, timed import, file extensions, and
 * the Drive and local destinations. The settings belong to the caller, and saving is left to it.
 * Each control sends a patch with the one field it changes through `onChange` and is drawn from
 * the settings that come back in. The interval is the exception, as it also keeps the text that
 * was typed.
 */
import { union, xor } from 'es-toolkit';
import { X } from 'lucide-react';
import { useState } from 'react';
import {
  DEFAULT_ORGANIZE_EXTENSIONS,
  type OrganizeSettings,
  organizeSettings,
} from '../../common/organize/organizeSettings.ts';
import { useI18n } from '../i18n/index.ts';
import { inBackground } from '../state/index.ts';
import { Checkbox, FolderField, Group, IconButton, Segments, TextField } from '../ui/index.ts';
import { Notice } from './Notice.tsx';
import styles from './OrganizeTab.module.css';

/** In the order of their buttons. */
const EXTENSION_OPTIONS = union(['.nef', '.nrw', '.arw', '.cr3', '.cr2'], DEFAULT_ORGANIZE_EXTENSIONS);

/**
 * Keyed by the settings field a row edits, so that one `FolderRow` serves all three. `as const`
 * keeps the message keys as literals for `t`. The placeholders are sample paths for the empty
 * field and don't enter the settings.
 */
const FOLDERS = {
  sourceFolder: {
    label: 'import.sourceFolder',
    chooserTitle: 'import.chooseSource',
    placeholder: '/Volumes/GoogleDrive/My Drive/',
  },
  driveDestFolder: {
    label: 'import.driveDestination',
    chooserTitle: 'import.chooseDriveDestination',
    placeholder: '/Volumes/GoogleDrive/My Drive/Photos/',
  },
  localDestFolder: {
    label: 'import.localDestination',
    chooserTitle: 'import.chooseLocalDestination',
    placeholder: '/Users/.../Pictures/CameraLibrary/',
  },
} as const;

interface SettingsProps {
  settings: OrganizeSettings;
  /**
   * Receives the changed fields alone, so a patch must be merged into the settings and not take
   * their place.
   */
  onChange: (patch: Partial<OrganizeSettings>) => void;
}

/**
 * Switching a destination off hides its folder row, but the patch holds just the flag. The path
 * isn't touched and is shown again when the destination is switched back on.
 */
export function OrganizeTab(props: SettingsProps) {
  const { t } = useI18n();
  const { settings, onChange } = props;
  return (
    <>
      <FolderRow field="sourceFolder" {...props} />
      <AutoImport {...props} />
      <Extensions {...props} />
      <div className={styles.box}>
        <Checkbox
          label={t('import.driveMove')}
          isChecked={settings.driveEnabled}
          onChange={(driveEnabled) => onChange({ driveEnabled })}
        />
        {settings.driveEnabled && <FolderRow field="driveDestFolder" {...props} />}
      </div>
      <div className={styles.box}>
        <Checkbox
          label={t('import.localCopy')}
          isChecked={settings.localEnabled}
          onChange={(localEnabled) => onChange({ localEnabled })}
        />
        {settings.localEnabled && <FolderRow field="localDestFolder" {...props} />}
      </div>
      <Notice tone="warning">{t('import.organizeWarning')}</Notice>
    </>
  );
}

function FolderRow({ field, settings, onChange }: SettingsProps & { field: keyof typeof FOLDERS }) {
  const { t } = useI18n();
  const { label, chooserTitle, placeholder } = FOLDERS[field];
  // The computed key aims the patch at the row's own field: in the `driveDestFolder` row, choosing
  // `/a/b` sends `{ driveDestFolder: '/a/b' }`.
  const setFolder = (folder: string) => onChange({ [field]: folder });
  // Without an answer from the chooser nothing is sent, so the folder stays as it was. Clearing it
  // goes through the button with the X.
  const choose = () =>
    inBackground(
      window.vexaAPI.organizeSelectFolder(t(chooserTitle)),
      (folder) => folder && setFolder(folder),
    );
  return (
    <Group label={t(label)}>
      <FolderField
        folder={settings[field]}
        placeholder={placeholder}
        chooseLabel={t(chooserTitle)}
        onChoose={choose}
      >
        {settings[field] && <IconButton icon={X} label={t('common.clear')} onClick={() => setFolder('')} />}
      </FolderField>
    </Group>
  );
}

function AutoImport({ settings, onChange }: SettingsProps) {
  const { t } = useI18n();
  // Taken from the settings definition, so the field's limits follow it when they change there.
  const { min, max, step } = organizeSettings.fields.autoImportIntervalSeconds;
  // The text is kept apart from the number so that it stays as typed: `05` remains in the box
  // while the setting becomes 5. It is read from the settings on mount alone, so a later change
  // made elsewhere wouldn't show here.
  const [typed, setTyped] = useState(String(settings.autoImportIntervalSeconds));
  const type = (text: string) => {
    setTyped(text);
    // Sent with each edit and not on leaving the field: typing 120 into an empty box passes 1, 12
    // and then 120.
    onChange({ autoImportIntervalSeconds: Number(text) });
  };
  return (
    <div className={styles.box}>
      <div className={styles.interval}>
        <Checkbox
          label={t('import.autoInterval')}
          isChecked={settings.autoImportEnabled}
          onChange={(autoImportEnabled) => onChange({ autoImportEnabled })}
        />
        <TextField
          type="number"
          label={t('import.autoInterval')}
          isLabelHidden
          {...{ min, max, step }}
          value={typed}
          onChange={type}
          disabled={!settings.autoImportEnabled}
        />
        {t('import.secondsUnit')}
      </div>
      <Notice>{t('import.autoHint')}</Notice>
    </div>
  );
}

/**
 * `xor` with a list of one works as a toggle: from `.nef, .arw`, pressing ARW leaves `.nef`, and
 * pressing CR3 gives `.nef, .arw, .cr3`. It returns a new array, so the list in the settings isn't
 * changed in place. An extension in the settings that has no button here is kept through each
 * toggle.
 */
function Extensions({ settings: { extensions }, onChange }: SettingsProps) {
  const { t } = useI18n();
  return (
    <Group label={t('import.extensions')}>
      <div className={styles.extensions}>
        <Segments>
          {EXTENSION_OPTIONS.map((extension) => (
            <button
              key={extension}
              type="button"
              aria-pressed={extensions.includes(extension)}
              onClick={() => onChange({ extensions: xor(extensions, [extension]) })}
            >
              {extension.slice(1).toUpperCase()}
            </button>
          ))}
        </Segments>
      </div>
    </Group>
  );
}
