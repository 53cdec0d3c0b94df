import { RotateCcw } from 'lucide-react';
import { type ColorAdjustments, DEFAULT_COLOR } from '../../../common/video/frameExtraction.ts';
import { useI18n } from '../../i18n/index.ts';
import { Group, IconButton, Slider } from '../../ui/index.ts';
import styles from './ColorSliders.module.css';

const SLIDERS = [
  { key: 'brightness', label: 'extract.exposure', min: -1, max: 1 },
  { key: 'contrast', label: 'extract.contrast', min: 0, max: 3 },
  { key: 'saturation', label: 'extract.saturation', min: 0, max: 3 },
] as const;

interface ColorSlidersProps {
  color: ColorAdjustments;
  onChange: (color: ColorAdjustments) => void;
}

export function ColorSliders({ color, onChange }: ColorSlidersProps) {
  const { t } = useI18n();
  return (
    <Group label={t('extract.color')}>
      {SLIDERS.map(({ key, label, ...range }) => (
        <div key={key} className={styles.row}>
          <Slider
            {...range}
            label={t(label)}
            step={0.1}
            value={color[key]}
            defaultValue={DEFAULT_COLOR[key]}
            onChange={(value) => onChange({ ...color, [key]: value })}
          />
          {color[key] !== DEFAULT_COLOR[key] && (
            <IconButton
              icon={RotateCcw}
              label={t('common.reset')}
              onClick={() => onChange({ ...color, [key]: DEFAULT_COLOR[key] })}
            />
          )}
        </div>
      ))}
    </Group>
  );
}
