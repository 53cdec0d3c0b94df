import { createStore } from 'zustand/vanilla';
import type { DisplayFileEntry } from '../../state/index.ts';

/** The edit variant that the user is being asked for a name of. */
export const variantToName = createStore<{ variant?: DisplayFileEntry['editVariant'] }>(() => ({}));
