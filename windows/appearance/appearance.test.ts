/*
 * Checks how stored, local and foreign choices of appearance combine, without React and with a
 * made-up bridge. startWindow does the provider's part by folding each applied state into the
 * preferences. The stored state stays pending until a test answers it, which lets a test act in
 * between.
 */
import { expect, it } from 'vitest';
import { DEFAULT_UI_STATE, type UiState } from '../../common/settings/uiState.ts';
import { appearanceChoice } from './appearanceChoice.ts';
import { DEFAULT_SURFACE_PREFERENCES, resolveUiAppearance, withUiState } from './surfaces.ts';

/** A window that has just started; the main process answers when the test says so. */
function startWindow() {
  const stored = Promise.withResolvers<UiState>();
  const saved: Partial<UiState>[] = [];
  let preferences = DEFAULT_SURFACE_PREFERENCES;
  // Does nothing until subscribing puts the real callback in its place.
  let receivePatch = (_patch: Partial<UiState>) => {};
  const choice = appearanceChoice(
    {
      loadUiState: () => stored.promise,
      saveUiState: async (state) => void saved.push(state),
      onUiStatePatch: (callback) => {
        receivePatch = callback;
        return () => {};
      },
    },
    (state) => {
      preferences = withUiState(preferences, state);
    },
  );
  // Subscribing happens here, so a window is already listening and loading when a test gets it.
  return {
    choice,
    saved,
    stop: choice.subscribe(),
    patch: (patch: Partial<UiState>) => receivePatch(patch),
    preferences: () => preferences,
    async answerStored(state: Partial<UiState>) {
      stored.resolve({ ...DEFAULT_UI_STATE, ...state });
      // The code under test awaited this promise first, so it has taken the stored state by the
      // time this goes on.
      await stored.promise;
    },
  };
}

type StartedWindow = ReturnType<typeof startWindow>;

it('begins as the system has it, with viewer and editor dark', () => {
  expect(startWindow().preferences()).toEqual({ thumbnail: 'system', preview: 'dark', edit: 'dark' });
});

// Each act comes before the stored 'light' for the thumbnail. Only the first row takes it over. In
// the others the whole stored state is dropped, even for surfaces the act didn't touch, so the
// thumbnail stays 'system'.
it.each<[string, (page: StartedWindow) => unknown, object]>([
  ['nothing happened', () => {}, { thumbnail: 'light', preview: 'dark' }],
  [
    'the user has chosen',
    (page) => page.choice.choose('preview', 'light'),
    { thumbnail: 'system', preview: 'light' },
  ],
  [
    'another window has chosen',
    (page) => page.patch({ previewAppearance: 'light' }),
    { thumbnail: 'system', preview: 'light' },
  ],
  ['the window is gone', (page) => page.stop(), { thumbnail: 'system' }],
])('takes over what is stored unless it comes too late: %s', async (_, act, expected) => {
  const page = startWindow();
  // Not awaited: choosing applies and counts the change before its first await, which is all this
  // test needs.
  act(page);
  await page.answerStored({ uiAppearance: 'light' });
  expect(page.preferences()).toMatchObject(expected);
});

it('saves a choice under the name of its surface, and takes none that is not one', async () => {
  const page = startWindow();
  await page.choice.choose('edit', 'light');
  expect(page.saved).toEqual([{ editAppearance: 'light' }]);
  // Typed as a plain object, since the compiler would refuse 'blue' as a preference.
  const wrong: object = { uiAppearance: 'blue' };
  expect(withUiState(DEFAULT_SURFACE_PREFERENCES, wrong)).toEqual(DEFAULT_SURFACE_PREFERENCES);
});

// Only 'system' follows the flag; the two explicit choices are each tried against the opposite
// system.
it.each([
  ['system', true, 'dark'],
  ['system', false, 'light'],
  ['light', true, 'light'],
  ['dark', false, 'dark'],
] as const)('%s with a dark system %s is %s', (preference, isSystemDark, appearance) => {
  expect(resolveUiAppearance(preference, isSystemDark)).toBe(appearance);
});
