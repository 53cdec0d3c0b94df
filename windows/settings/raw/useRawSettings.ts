import { throttle } from 'es-toolkit';
import { useEffect, useState } from 'react';
import { DEFAULT_RAW_SETTINGS, type RawSettings } from '../../../common/decoding/rawSettings.ts';
import { canUseAppleRawEdit } from '../../../common/export/platformGates.ts';
import { inBackground } from '../../state/index.ts';

export interface RawSettingsForm {
  settings: RawSettings;
  /** Until the stored settings are there. */
  disabled: boolean;
  change: (patch: Partial<RawSettings>) => void;
}

const SAVE_INTERVAL_MS = 100;

let unsaved: Partial<RawSettings> = {};

/** A dragged slider makes a change for every frame; those that come close together are saved as one. */
const saveSoon = throttle(() => {
  inBackground(window.vexaAPI.rawSetSettings(unsaved));
  unsaved = {};
}, SAVE_INTERVAL_MS);

function save(patch: Partial<RawSettings>): void {
  Object.assign(unsaved, patch);
  saveSoon();
}

export function useRawSettings(): RawSettingsForm {
  const [settings, setSettings] = useState<RawSettings>(DEFAULT_RAW_SETTINGS);
  const [isLoaded, setIsLoaded] = useState(false);
  useEffect(() => {
    inBackground(
      loadSupportedSettings()
        .then(setSettings)
        .finally(() => setIsLoaded(true)),
    );
    return saveSoon.flush;
  }, []);
  const change = (patch: Partial<RawSettings>) => {
    setSettings((before) => ({ ...before, ...patch }));
    save(patch);
  };
  return { settings, disabled: !isLoaded, change };
}

/** A library that comes from a Mac may prefer an engine that exists only there. */
async function loadSupportedSettings(): Promise<RawSettings> {
  const stored = await window.vexaAPI.rawGetSettings();
  if (stored.nikonDefaultEngine !== 'apple-raw' || canUseAppleRawEdit()) return stored;
  const patch = { nikonDefaultEngine: 'nikon-sdk' } as const;
  save(patch);
  return { ...stored, ...patch };
}
