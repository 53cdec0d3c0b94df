/**
 * The settings dialog and the acknowledgements. `sections.tsx` lists the blocks of the dialog, each of which loads and
 * saves its own values. Blocks of other capabilities, such as Lightroom's, are in their folders.
 */
export { SettingsDialogs } from './SettingsDialogs.tsx';
