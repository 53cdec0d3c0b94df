/*
 * Checks with a mocked host that showFailure trims what it shows, returns the pressed button and
 * opens the help page only when help is offered and button 1 is pressed.
 */
import { expect, it, vi } from 'vitest';
import type { Page } from '../../bridge/main/index.ts';
import { showFailure } from './dialogs.ts';
import { hostOn, withExportFolder } from './testing/exampleExports.ts';

withExportFolder();
const page: Page = { id: 1, kind: 'main', isDestroyed: () => false, send: () => {} };

it.each([
  [true, 1, 1],
  [true, 0, 0],
  [false, 1, 0],
])('a failure with help %s and the button %d opens %d web pages', async (sdkHelp, button, pages) => {
  const host = hostOn('darwin');
  vi.mocked(host.tell).mockResolvedValue(button);
  // Three buttons and 20,000 characters exceed both limits, so the box must arrive with two
  // buttons and 12,000 characters.
  const box = { message: 'Export failed', detail: 'x'.repeat(20_000), buttons: ['a', 'b', 'c'], sdkHelp };
  expect(await showFailure(host, page, box)).toBe(button);
  expect(vi.mocked(host.tell).mock.lastCall?.[1]).toMatchObject({
    buttons: ['a', 'b'],
    detail: 'x'.repeat(12_000),
  });
  expect(host.openWebPage).toHaveBeenCalledTimes(pages);
});
