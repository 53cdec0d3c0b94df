import type { FileEntry } from '../../../common/library/mediaFile.ts';
import { isOrdinaryClip } from '../../../common/library/mediaKinds.ts';
import { useI18n } from '../../i18n/index.ts';
import { useFileStore } from '../../state/index.ts';
import { ChoiceGroup } from './fields.tsx';

/** Switches between the two panels. Only Resolve reads RAW clips. */
export function ProcessingPath({ file, path }: { file: FileEntry; path: 'kivo' | 'davinci' }) {
  const { t } = useI18n();
  const { openFrameExtract, openDavinciExtract } = useFileStore.getState();
  const kivo = { value: 'kivo', label: t('videoExtract.kivo'), hint: t('videoExtract.kivoHint') };
  const davinci = { value: 'davinci', label: t('videoExtract.davinci'), hint: t('videoExtract.davinciHint') };
  return (
    <ChoiceGroup
      label={t('videoExtract.processingPath')}
      options={
        isOrdinaryClip(file) ? [kivo, davinci] : [{ ...davinci, hint: t('videoExtract.rawDavinciOnly') }]
      }
      value={path}
      onChoose={(chosen) => (chosen === 'kivo' ? openFrameExtract(file) : openDavinciExtract(file))}
    />
  );
}
