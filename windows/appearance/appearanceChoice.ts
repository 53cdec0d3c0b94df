/*
 * Feeds three sources of choices into one apply callback. A counter of changes decides whether the
 * stored state, which arrives late, may still be applied.
 */
import type { VexaApi } from '../../bridge/contract/index.ts';
import type { UiAppearancePreference } from '../../common/settings/appearance.ts';
import type { UiState } from '../../common/settings/uiState.ts';
import { type AppearanceSurface, uiStateOf } from './surfaces.ts';

type Bridge = Pick<VexaApi, 'loadUiState' | 'saveUiState' | 'onUiStatePatch'>;

/** The user's choices of light and dark: stored earlier, made in this window, or made in another one. */
export function appearanceChoice(bridge: Bridge, apply: (state: Partial<UiState>) => void) {
  // If loading starts at 0 and the user chooses meanwhile, it is 1 when the answer comes, and the
  // older stored state is dropped.
  let changes = 0;

  const change = (state: Partial<UiState>) => {
    changes += 1;
    apply(state);
  };

  async function applyStored(): Promise<void> {
    const changesBefore = changes;
    try {
      const stored = await bridge.loadUiState();
      if (changes === changesBefore) apply(stored);
    } catch (error) {
      console.warn('[appearance] Failed to load UI appearance preference:', error);
    }
  }

  return {
    /** Returns a function that unsubscribes. */
    subscribe(): () => void {
      // Listening starts before loading, so a patch that arrives in between counts as newer.
      const stopListening = bridge.onUiStatePatch((patch) => {
        // Patches about other settings mustn't count, or they would discard the stored appearance.
        if (patch.uiAppearance || patch.previewAppearance || patch.editAppearance) change(patch);
      });
      void applyStored();
      return () => {
        // Makes a load still under way count as outdated, so nothing is applied after
        // unsubscribing.
        changes += 1;
        stopListening();
      };
    },

    async choose(surface: AppearanceSurface, preference: UiAppearancePreference): Promise<void> {
      const chosen = uiStateOf(surface, preference);
      // Applied before saving, and kept when saving fails; the caller learns of that by the
      // rejection.
      change(chosen);
      try {
        await bridge.saveUiState(chosen);
      } catch (error) {
        console.warn('[appearance] Failed to save UI appearance preference:', error);
        throw error;
      }
    },
  };
}
