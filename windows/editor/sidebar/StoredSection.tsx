import type { ComponentProps } from 'react';
import { useStore } from 'zustand';
import { Section } from '../../ui/index.ts';
import { openSections, type SectionName, scrollToSection, setSectionOpen } from '../session/sections.ts';
import styles from './panel.module.css';

interface StoredSectionProps extends Omit<ComponentProps<typeof Section>, 'isOpen'> {
  name: SectionName;
}

/** A section that stays folded or unfolded as the user left it. */
export function StoredSection({ name, onToggle, children, ...section }: StoredSectionProps) {
  const isOpen = useStore(openSections, (open) => open[name]);
  const toggle = (opens: boolean) => {
    if (onToggle) onToggle(opens);
    else setSectionOpen(name, opens);
    if (opens) scrollToSection(name, 'nearest');
  };
  return (
    <div data-section={name}>
      <Section isOpen={isOpen} onToggle={toggle} {...section}>
        <div className={styles.rows}>{children}</div>
      </Section>
    </div>
  );
}
