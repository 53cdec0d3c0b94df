/*
 * Presents a mode of three values as two toggle buttons, of which at least one stays pressed. A
 * choice is shown optimistically at once and reaches the store a task later.
 */
import { startTransition, useOptimistic } from 'react';
import type { UiState } from '../../../common/settings/uiState.ts';
import { useI18n } from '../../i18n/index.ts';
import { useFileStore } from '../../state/index.ts';
import { Segments, tooltip } from '../../ui/index.ts';
import styles from './MediaModeToggle.module.css';

const KINDS = ['movie', 'still'] as const;

/** Shows clips, stills or both. */
export function MediaModeToggle() {
  const { t } = useI18n();
  // Shows the chosen mode until the transition ends, then the store's mode again, which is the
  // same by then.
  const [mode, showMode] = useOptimistic(useFileStore((state) => state.mediaMode));

  // The buttons answer first; the lists of a large library take a moment.
  const choose = (chosen: UiState['mediaMode']) =>
    startTransition(async () => {
      showMode(chosen);
      // Gives the browser a chance to paint the buttons before the store update occupies the
      // thread.
      await new Promise((resolve) => setTimeout(resolve));
      useFileStore.getState().setMediaMode(chosen);
    });

  return (
    <div className={styles.toggle}>
      <Segments>
        {KINDS.map((kind) => {
          // From "all", a click on MOVIE switches it off and leaves "still"; from "still", it
          // brings back "all".
          const other = kind === 'movie' ? 'still' : 'movie';
          const isOnlyOne = mode === kind;
          // Unlike disabled, aria-disabled keeps the button focusable, so the click handler has to
          // refuse the last pressed kind itself.
          return (
            <button
              key={kind}
              type="button"
              aria-pressed={mode !== other}
              aria-disabled={isOnlyOne}
              onClick={() => !isOnlyOne && choose(mode === 'all' ? other : 'all')}
              {...(isOnlyOne && tooltip(t('folder.keepOneMode')))}
            >
              {kind.toUpperCase()}
            </button>
          );
        })}
      </Segments>
    </div>
  );
}
