import { Section, ValueRow } from '../index.ts';
import styles from './Gallery.module.css';

export function InfoPanel() {
  return (
    <div className={styles.panel}>
      <Section title="Camera">
        <ValueRow label="Body">NIKON Z 8</ValueRow>
        <ValueRow label="Lens">NIKKOR Z 180-600mm f/5.6-6.3 VR with a teleconverter</ValueRow>
        <ValueRow label="ISO">6400</ValueRow>
        <ValueRow label="Aperture">f/8</ValueRow>
      </Section>
      <Section title="Image" isOpen={false}>
        <ValueRow label="Resolution">8256 × 5504</ValueRow>
      </Section>
    </div>
  );
}
