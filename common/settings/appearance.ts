/** What the user chooses for a surface: light, dark, or as the system has it. */
export const UI_APPEARANCE_PREFERENCES = ['system', 'light', 'dark'] as const;
export type UiAppearancePreference = (typeof UI_APPEARANCE_PREFERENCES)[number];

export function isUiAppearancePreference(value: unknown): value is UiAppearancePreference {
  return UI_APPEARANCE_PREFERENCES.some((preference) => preference === value);
}
