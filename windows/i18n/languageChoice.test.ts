import { expect, it, vi } from 'vitest';
import type { UiLanguagePreference } from '../../common/settings/language.ts';
import { DEFAULT_UI_STATE, type UiState } from '../../common/settings/uiState.ts';
import { languageChoice } from './languageChoice.ts';

/** A window that has just started, with answers of the main process that come when the test says so. */
function startWindow() {
  const stored = Promise.withResolvers<UiState>();
  const saved = Promise.withResolvers<void>();
  const refreshAppMenu = vi.fn(async () => {});
  const applied: UiLanguagePreference[] = [];
  let receivePatch = (_patch: Partial<UiState>) => {};
  const choice = languageChoice(
    {
      loadUiState: () => stored.promise,
      saveUiState: () => saved.promise,
      refreshAppMenu,
      onUiStatePatch: (callback) => {
        receivePatch = callback;
        return () => {};
      },
    },
    (preference) => applied.push(preference),
  );
  return {
    applied,
    choice,
    stop: choice.subscribe(),
    refreshAppMenu,
    saved,
    patch: (patch: Partial<UiState>) => receivePatch(patch),
    async answerStored(uiLanguage: UiLanguagePreference) {
      stored.resolve({ ...DEFAULT_UI_STATE, uiLanguage });
      await stored.promise;
    },
  };
}

type StartedWindow = ReturnType<typeof startWindow>;

it('takes over the stored choice, and ignores a language that it does not have', async () => {
  const page = startWindow();
  const unknown: object = { uiLanguage: 'fr' };
  page.patch({ thumbSize: 200 });
  page.patch(unknown);
  await page.answerStored('ja');
  expect(page.applied).toEqual(['ja']);
});

it.each<[string, (page: StartedWindow) => unknown, UiLanguagePreference[]]>([
  ['the user has chosen', (page) => page.choice.choose('ko'), ['ko']],
  ['another window has chosen', (page) => page.patch({ uiLanguage: 'ko' }), ['ko']],
  ['the window is gone', (page) => page.stop(), []],
])('ignores a stored choice that arrives when %s', async (_, act, applied) => {
  const page = startWindow();
  act(page);
  await page.answerStored('ja');
  expect(page.applied).toEqual(applied);
});

it('has the menu rebuilt only from a choice that is stored', async () => {
  const page = startWindow();
  const chosen = page.choice.choose('ko');
  await Promise.resolve();
  expect(page.refreshAppMenu).not.toHaveBeenCalled();
  page.saved.resolve();
  await chosen;
  expect(page.refreshAppMenu).toHaveBeenCalledOnce();
});

it('keeps the chosen language when it cannot be saved, and says so', async () => {
  const page = startWindow();
  page.saved.reject(new Error('disk full'));
  await expect(page.choice.choose('ko')).rejects.toThrow('disk full');
  expect(page.applied).toEqual(['ko']);
  expect(page.refreshAppMenu).not.toHaveBeenCalled();
});
