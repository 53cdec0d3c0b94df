/*
 * Shows the store's current histogram in a collapsible sidebar section.
 */
import { useState } from 'react';
import { useI18n } from '../../../i18n/index.ts';
import { Section } from '../../../ui/index.ts';
import { useEditor } from '../../session/editorStore.ts';
import { RgbHistogram } from './RgbHistogram.tsx';

export function HistogramSection() {
  const { t } = useI18n();
  // Kept in the component and not in the store, so the section is open again after each mount.
  const [isOpen, setIsOpen] = useState(true);
  const hist = useEditor((state) => state.histogram);
  return (
    <Section
      title={t('edit.histogram.title')}
      hint={t('edit.histogram.toggle')}
      isOpen={isOpen}
      onToggle={setIsOpen}
    >
      <RgbHistogram hist={hist} />
    </Section>
  );
}
