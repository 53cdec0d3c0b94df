/** The settings dialog and the acknowledgements. */
export { SettingsDialogs } from './SettingsDialogs.tsx';
