import type { Page } from 'playwright-core';

/** Types into the focused box as an input method does: the text grows letter by letter, and is then taken as a whole. */
export async function compose(page: Page, text: string): Promise<void> {
  const browser = await page.context().newCDPSession(page);
  for (let end = 1; end <= text.length; end++) {
    const composed = { text: text.slice(0, end), selectionStart: end, selectionEnd: end };
    await browser.send('Input.imeSetComposition', composed);
  }
  await browser.send('Input.insertText', { text });
  await browser.detach();
}
