import { useState } from 'react';
import { deletePermanently } from '../../curation/index.ts';
import { useI18n } from '../../i18n/index.ts';
import { inBackground, NOTHING_SELECTED, useAnswer, useFileStore } from '../../state/index.ts';
import {
  SettingAction,
  SettingBlock,
  SettingField,
  SettingIndent,
  SettingNote,
  SettingSwitch,
} from '../../ui/index.ts';
import { useStoredSetting } from '../useSetting.ts';
import { isOutOfRange, limitOf, TRASH_LIMIT_GB } from './trashLimit.ts';

export function TrashBlock() {
  const { t } = useI18n();
  const isOn = useFileStore((store) => store.trashEnabled);
  const [size, setSize] = useAnswer(window.vexaAPI.trashGetSize, 0);

  async function emptyTrash(): Promise<void> {
    const { trashEntries } = useFileStore.getState();
    await deletePermanently(trashEntries, (t) => t('app.settings.data.emptyTrashConfirm'));
    setSize(await window.vexaAPI.trashGetSize());
  }

  return (
    <SettingBlock isWide>
      <SettingSwitch
        label={t('app.settings.data.enableDelete')}
        help={t('app.settings.data.enableDeleteHelp')}
        isOn={isOn}
        onChange={(isEnabled) => inBackground(switchTrash(isEnabled))}
      />
      {isOn && (
        <SettingIndent>
          <SizeLimit size={size} />
          <SettingAction
            title={t('app.settings.data.emptyTrash')}
            help={t('app.settings.data.emptyTrashHelp')}
            tone="danger"
            onClick={() => inBackground(emptyTrash())}
          />
        </SettingIndent>
      )}
    </SettingBlock>
  );
}

async function switchTrash(isEnabled: boolean): Promise<void> {
  await window.vexaAPI.trashSetEnabled(isEnabled);
  const { setTrashEnabled, loadTrashData, trashMode } = useFileStore.getState();
  setTrashEnabled(isEnabled);
  if (isEnabled) await loadTrashData();
  else if (trashMode) useFileStore.setState({ trashMode: false, activeFolder: null, ...NOTHING_SELECTED });
}

function SizeLimit({ size }: { size: number }) {
  const { t } = useI18n();
  const { trashGetSizeLimit, trashSetSizeLimit } = window.vexaAPI;
  const [limit, saveLimit] = useStoredSetting(trashGetSizeLimit, trashSetSizeLimit, TRASH_LIMIT_GB.default);
  const [typed, setTyped] = useState<string>();
  const [showsRange, setShowsRange] = useState(false);

  const type = (text: string) => {
    setShowsRange(isOutOfRange(text));
    // An empty field stays empty while it has the focus, or no other number could be begun.
    setTyped(text && String(limitOf(text)));
  };
  const save = () => {
    if (typed !== undefined && limitOf(typed) <= TRASH_LIMIT_GB.max) saveLimit(limitOf(typed));
    setTyped(undefined);
  };

  const { min, max } = TRASH_LIMIT_GB;
  return (
    <>
      <SettingField
        label={t('app.settings.data.trashLimit')}
        help={t('app.settings.data.trashCurrent', { current: (size / 1024 ** 3).toFixed(1), limit })}
        type="number"
        min={min}
        max={max}
        unit="GB"
        value={typed ?? String(limit)}
        onChange={type}
        onSave={save}
        onEnter={save}
      />
      {showsRange && (
        <SettingNote tone="danger">{t('app.settings.data.trashLimitRange', { min, max })}</SettingNote>
      )}
    </>
  );
}
