import { chromium, type ElectronApplication, type Locator, type Page } from 'playwright-core';
import { expect } from 'vitest';

/** The player's page. The application logs the debugging address of a player that it starts. */
export async function openInNewPlayer(app: ElectronApplication, card: Locator): Promise<Page> {
  const logged = app.waitForEvent('console', (line) => line.text().includes('ws://'));
  await card.dblclick();
  const browser = await chromium.connectOverCDP(/ws:\S+/.exec((await logged).text())?.[0] ?? '');
  const findPage = () =>
    browser
      .contexts()[0]
      ?.pages()
      .find((one) => one.url().endsWith('player.html'));
  await expect.poll(findPage).toBeDefined();
  return findPage() ?? expect.fail('The player has no page');
}
