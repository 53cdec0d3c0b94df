// For tests of what only a Mac offers.
import type { Launched } from './launchApplication.ts';
import { launchWithFolder } from './viewer.ts';

/** Starts with the folder as its library, on macOS 26 with the programs of `helperFolder`. The filter bar is open. */
export async function launchAsMac(folder: string, helperFolder: string): Promise<Launched> {
  const running = await launchWithFolder(folder, {
    env: { KIVOMA_MACOS: '26.0', KIVOMA_PROGRAMS: helperFolder },
  });
  await running.page.addInitScript("Object.defineProperty(navigator, 'platform', { value: 'MacIntel' })");
  await running.page.evaluate('vexaAPI.saveUiState({ filterBarExpanded: true })');
  await running.page.reload();
  await running.page.locator('article').first().waitFor();
  return running;
}
