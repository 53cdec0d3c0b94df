/*
 * Keeps the preference of each surface and which surface is active, resolves them against the
 * system's scheme, and writes the result to the root element's data-theme. Stored, local and
 * foreign choices all arrive through one appearanceChoice object, whose callback updates the
 * preferences. Components below read and change them with useAppearance.
 */
import {
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useLayoutEffect,
  useMemo,
  useState,
  useSyncExternalStore,
} from 'react';
import type { UiAppearancePreference } from '../../common/settings/appearance.ts';
import { appearanceChoice } from './appearanceChoice.ts';
import {
  type Appearance,
  type AppearanceSurface,
  DEFAULT_SURFACE_PREFERENCES,
  mapSurfaces,
  resolveUiAppearance,
  type SurfacePreferences,
  withUiState,
} from './surfaces.ts';

interface AppearanceContextValue {
  /** What the window shows now. */
  readonly activeSurface: AppearanceSurface;
  /**
   * As chosen for the active surface, so possibly 'system'; the appearance below is resolved to
   * light or dark.
   */
  readonly preference: UiAppearancePreference;
  readonly appearance: Appearance;
  readonly surfacePreferences: SurfacePreferences;
  /**
   * Resolved for the surfaces that aren't shown as well.
   */
  readonly surfaceAppearances: Readonly<Record<AppearanceSurface, Appearance>>;
  /** Of the active surface. */
  readonly setAppearance: (preference: UiAppearancePreference) => Promise<void>;
  /** Applies at once; rejects when the choice could not be saved. */
  readonly setSurfaceAppearance: (
    surface: AppearanceSurface,
    preference: UiAppearancePreference,
  ) => Promise<void>;
  /**
   * Changes only which preference applies; nothing is saved.
   */
  readonly setActiveSurface: (surface: AppearanceSurface) => void;
}

const AppearanceContext = createContext<AppearanceContextValue | undefined>(undefined);

/**
 * Throws outside the provider, since the context's default is undefined.
 */
export function useAppearance(): AppearanceContextValue {
  const value = useContext(AppearanceContext);
  if (!value) throw new Error('useAppearance must be used within AppearanceProvider');
  return value;
}

interface AppearanceProviderProps {
  defaultSurface?: AppearanceSurface;
  children: ReactNode;
}

/** Makes the page light or dark, as the user wants it for what the window shows. */
export function AppearanceProvider({ defaultSurface = 'thumbnail', children }: AppearanceProviderProps) {
  // The prop counts only at the first render; later changes of it have no effect.
  const [activeSurface, setActiveSurface] = useState(defaultSurface);
  const [surfacePreferences, setPreferences] = useState<SurfacePreferences>(DEFAULT_SURFACE_PREFERENCES);
  // The snapshot is a boolean, so React can compare it even though each call makes a new query
  // object.
  const isSystemDark = useSyncExternalStore(onSystemChange, () => systemDark().matches);
  // The initializer keeps one object for the life of the component. Made anew at each render, it
  // would subscribe and load again each time, and lose its count of changes.
  const [{ subscribe, choose }] = useState(() =>
    appearanceChoice(window.vexaAPI, (state) => setPreferences((before) => withUiState(before, state))),
  );
  // What subscribe returns serves as the effect's cleanup.
  useEffect(subscribe, [subscribe]);

  const value = useMemo(() => {
    const surfaceAppearances = mapSurfaces((surface) =>
      resolveUiAppearance(surfacePreferences[surface], isSystemDark),
    );
    return {
      activeSurface,
      preference: surfacePreferences[activeSurface],
      appearance: surfaceAppearances[activeSurface],
      surfacePreferences,
      surfaceAppearances,
      // Bound to the surface that was active when the value was made, hence activeSurface among
      // the dependencies.
      setAppearance: (preference: UiAppearancePreference) => choose(activeSurface, preference),
      setSurfaceAppearance: choose,
      setActiveSurface,
    };
  }, [activeSurface, surfacePreferences, isSystemDark, choose]);

  // The style sheet takes the colour scheme of native controls from this attribute too.
  useLayoutEffect(() => {
    // A layout effect runs before the browser paints, so no frame shows the new content in the old
    // theme.
    document.documentElement.dataset.theme = value.appearance;
  }, [value.appearance]);

  return <AppearanceContext value={value}>{children}</AppearanceContext>;
}

const systemDark = () => matchMedia('(prefers-color-scheme: dark)');

/**
 * Stays outside the component because React subscribes again whenever it gets a different
 * function.
 */
function onSystemChange(callback: () => void): () => void {
  // The listener must be removed from the same object it was added to, so the query is kept.
  const query = systemDark();
  query.addEventListener('change', callback);
  return () => query.removeEventListener('change', callback);
}
