import { useEffect, useState } from 'react';
import { AcknowledgementsModal } from './acknowledgements/AcknowledgementsModal.tsx';
import { SettingsPanel } from './SettingsPanel.tsx';

/** Mounted once in the main window; shows each dialog when the menu asks for it. */
export function SettingsDialogs() {
  const [showsSettings, setShowsSettings] = useState(false);
  const [showsNotices, setShowsNotices] = useState(false);
  useEffect(() => window.vexaAPI.onOpenSettings(() => setShowsSettings(true)), []);
  useEffect(() => window.vexaAPI.onOpenAcknowledgements(() => setShowsNotices(true)), []);
  return (
    <>
      {showsSettings && <SettingsPanel onClose={() => setShowsSettings(false)} />}
      {showsNotices && <AcknowledgementsModal onClose={() => setShowsNotices(false)} />}
    </>
  );
}
