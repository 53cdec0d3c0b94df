/** Which of the sidebar's sections are unfolded. Keys and controllers open them too. */
import { mapValues } from 'es-toolkit';
import { createStore } from 'zustand/vanilla';
import { editorPreferences, storedSwitch } from '../../edit/index.ts';

const STORED = {
  toneCurve: editorPreferences.toneCurveOpen,
  brushRepair: editorPreferences.brushRepairOpen,
  lensProfile: editorPreferences.lensProfileOpen,
  nikonSdk: storedSwitch('kivoma-editmode-nikon-sdk-open'),
  appleRaw: storedSwitch('kivoma-editmode-apple-raw-open'),
  libraw: storedSwitch('kivoma-editmode-libraw-open'),
};

export type SectionName = keyof typeof STORED;

export const openSections = createStore(() => mapValues(STORED, (stored) => stored.read()));

export function setSectionOpen(name: SectionName, isOpen: boolean): void {
  STORED[name].write(isOpen);
  openSections.setState({ [name]: isOpen });
}

/** Unfolds a section and brings it to the top of the column. */
export function revealSection(name: SectionName): void {
  setSectionOpen(name, true);
  scrollToSection(name, 'start');
}

/** Waits until a section that has just been unfolded has its height. */
export function scrollToSection(name: SectionName | 'crop', block: ScrollLogicalPosition): void {
  requestAnimationFrame(() => document.querySelector(`[data-section="${name}"]`)?.scrollIntoView({ block }));
}
