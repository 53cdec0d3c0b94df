import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import {
  loadSavedExportSettings,
  persistExportSettings,
  readStoredExportSettings,
} from './storedSettings.ts';

const stored = new Map<string, string>();
const vexaAPI = { exportGetSettings: vi.fn(), exportSetSettings: vi.fn() };

beforeEach(() => {
  stored.clear();
  vi.stubGlobal('window', { vexaAPI });
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key),
    setItem: stored.set.bind(stored),
  });
});
afterEach(() => vi.unstubAllGlobals());

it('reads what earlier versions have stored', () => {
  stored.set('kivoma-export-custom-px', '2048px').set('kivoma-export-same-name', 'TRUE');
  expect(readStoredExportSettings()).toMatchObject({ customPx: 2048, sameName: false, targetSizeMb: 5 });
});

it("lets the library's copy win wherever it is valid, with an empty folder too", async () => {
  stored.set('kivoma-export-last-dir', '/out').set('kivoma-export-res', '2mp');
  vexaAPI.exportGetSettings.mockResolvedValueOnce(null);
  expect(await loadSavedExportSettings()).toBeNull();
  vexaAPI.exportGetSettings.mockResolvedValueOnce({ outputDir: '', resolution: 'huge' });
  expect(await loadSavedExportSettings()).toMatchObject({ outputDir: '', resolution: '2mp' });
});

it('keeps the settings in the window when the library does not take them', async () => {
  vexaAPI.exportSetSettings.mockResolvedValueOnce({ ok: false });
  const settings = { targetSizeMb: 2.5, sameName: true };
  await expect(persistExportSettings(settings)).rejects.toThrow('Failed to update export settings');
  expect(readStoredExportSettings()).toMatchObject(settings);
});
