import { useI18n } from '../../i18n/index.ts';
import { formatFocusDistanceLabel, getFocusDistanceHelpText } from '../../state/index.ts';
import { CaptureTimeRow, ExifRow, formatFocalLength35mm, formatPixelSize } from '../../still/index.ts';
import { useShownMetadata, useStillGeometry } from '../stillGeometry.ts';

export function ExifRows() {
  const { t, language } = useI18n();
  const metadata = useShownMetadata() ?? {};
  const { cropSize } = useStillGeometry();
  return (
    <>
      <ExifRow label={t('metadata.camera')} value={metadata.cameraModel} />
      <ExifRow label={t('metadata.lens')} value={metadata.lensModel} />
      <ExifRow label={t('metadata.iso')} value={metadata.iso} />
      <ExifRow label={t('metadata.aperture')} value={metadata.aperture} />
      <ExifRow label={t('metadata.shutter')} value={metadata.exposureTime} />
      <ExifRow label={t('metadata.focalLength')} value={metadata.focalLength} />
      <ExifRow
        label={t('metadata.focalLength35mm')}
        value={formatFocalLength35mm(metadata.focalLength35mm)}
      />
      <ExifRow
        label={t('metadata.focusDistance')}
        value={formatFocusDistanceLabel(metadata)}
        helpText={getFocusDistanceHelpText(language)}
      />
      <ExifRow label={t('metadata.whiteBalance')} value={metadata.whiteBalance} />
      <ExifRow label={t('metadata.resolution')} value={metadata.resolution} />
      <ExifRow label={t('preview.cropSize')} value={cropSize && formatPixelSize(cropSize)} />
      <ExifRow label={t('metadata.megapixels')} value={metadata.megapixels} />
      <ExifRow label={t('metadata.format')} value={metadata.codec} />
      <ExifRow label={t('metadata.profile')} value={metadata.profile} />
      <ExifRow label={t('metadata.size')} value={metadata.fileSizeFormatted} />
      <CaptureTimeRow label={t('preview.date')} metadata={metadata} />
    </>
  );
}
