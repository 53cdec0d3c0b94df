/*
 * Checks the failure box through the request that reaches a stubbed window. `warn` builds failures
 * from bare messages, shows the warning, and returns the answer along with the box that was asked
 * for. Files are named by index, so the second message belongs to 1.nef.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { rawFailureTexts } from '../i18n/index.ts';
import { exampleWindow } from '../state/testing/exampleWindow.ts';
import { showRawFailureWarning } from './failureWarning.ts';

const texts = rawFailureTexts('en');
afterEach(() => vi.unstubAllGlobals());

/** The user presses the second button. */
async function warn(messages: string[], options?: Parameters<typeof showRawFailureWarning>[1]) {
  // The answer is the index of the pressed button. Index 1 can be Retry or the help button, and
  // only Retry may count as a wish to retry.
  const { requests } = exampleWindow({ exportShowFailure: () => 1 });
  vi.stubGlobal('document', { documentElement: { lang: 'en' } });
  const failures = messages.map((message, index) => ({ filePath: `C:\\p\\${index}.nef`, message }));
  const wantsRetry = await showRawFailureWarning(failures, options);
  return { wantsRetry, box: requests[0]?.[1] };
}

it('lists five failures and counts the others', async () => {
  expect((await warn([...'abcdefg'], { exportFailure: true })).box).toMatchObject({
    message: 'Export failed',
    detail: `0.nef: a\n\n1.nef: b\n\n2.nef: c\n\n3.nef: d\n\n4.nef: e\n… (+2)\n\n${texts.selected}`,
  });
});

it.each([
  ['disk full', { exportFailure: true }, ['Retry'], 'disk full', true],
  ['disk full', { exportFailure: true, allowRetry: false }, [], 'disk full', false],
  [
    "Error: ENOENT: no such file or directory, open '/card/1.nef'",
    { exportFailure: true },
    ['Retry'],
    `1.nef: ${texts.notFound} (/card/1.nef)\n`,
    true,
  ],
  ['Error: HLG_HEIF_INCOMPATIBLE_EDITS', { exportFailure: true }, ['Retry'], texts.hlgIncompatible, true],
  ['Error: NIKON_RAW_NOT_SUPPORTED', { exportFailure: true }, [texts.help], texts.guidance, false],
  ['NIKON_RAW_NOT_SUPPORTED', undefined, [texts.help], texts.unsupported, false],
])('explains %s and offers what helps, with %o', async (message, options, buttons, said, wantsRetry) => {
  // The telling message comes second, after 'other', so a single unsupported file among several
  // must be enough to replace Retry with help.
  expect(await warn(['other', message], options)).toMatchObject({
    wantsRetry,
    box: {
      buttons: ['Close', ...buttons],
      detail: expect.stringContaining(said),
      sdkHelp: buttons[0] === texts.help,
    },
  });
});
