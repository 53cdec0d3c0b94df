/*
 * Translates between surfaces and the fields of the stored interface state, and resolves a
 * preference to light or dark. One table links the two sides, so reading and writing use the same
 * field names.
 */
import { isUiAppearancePreference, type UiAppearancePreference } from '../../common/settings/appearance.ts';
import { DEFAULT_UI_STATE, type UiState } from '../../common/settings/uiState.ts';

/** The browser with its grid, the still viewer, the editor. */
export type AppearanceSurface = 'thumbnail' | 'preview' | 'edit';
export type Appearance = 'light' | 'dark';
export type SurfacePreferences = Readonly<Record<AppearanceSurface, UiAppearancePreference>>;

const UI_STATE_FIELD_BY_SURFACE = {
  thumbnail: 'uiAppearance',
  preview: 'previewAppearance',
  edit: 'editAppearance',
} as const;

/**
 * Runs while the module loads, so the table must stand above it; mapSurfaces is a hoisted function
 * and may follow.
 */
export const DEFAULT_SURFACE_PREFERENCES = mapSurfaces(
  (surface) => DEFAULT_UI_STATE[UI_STATE_FIELD_BY_SURFACE[surface]],
);

/** The preferences after applying an interface state, or a part of one. What is no preference changes nothing. */
export function withUiState(preferences: SurfacePreferences, state: Partial<UiState>): SurfacePreferences {
  return mapSurfaces((surface) => {
    const preference = state[UI_STATE_FIELD_BY_SURFACE[surface]];
    // A field missing from a partial state is undefined, which is no preference, so that surface
    // keeps its old one.
    return isUiAppearancePreference(preference) ? preference : preferences[surface];
  });
}

export const uiStateOf = (surface: AppearanceSurface, preference: UiAppearancePreference) => ({
  [UI_STATE_FIELD_BY_SURFACE[surface]]: preference,
});

export function resolveUiAppearance(preference: UiAppearancePreference, isSystemDark: boolean): Appearance {
  if (preference !== 'system') return preference;
  return isSystemDark ? 'dark' : 'light';
}

/**
 * The surfaces are written out so that the result has exactly these keys; a new surface must be
 * added here too.
 */
export function mapSurfaces<Value>(make: (surface: AppearanceSurface) => Value) {
  return { thumbnail: make('thumbnail'), preview: make('preview'), edit: make('edit') };
}
